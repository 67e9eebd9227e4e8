import { useMemo, useSyncExternalStore } from 'react';
import type { LookNode } from '../../../../shared/caption/lookBox.ts';
import { rowEnds } from '../../../lib/drawing/rowEnds.ts';

let fontsLoaded = 0;

function onFonts(changed: () => void): () => void {
  const note = () => {
    fontsLoaded++;
    changed();
  };
  document.fonts.addEventListener('loadingdone', note);
  return () => document.fonts.removeEventListener('loadingdone', note);
}

/** Where the rows of a text end; measured again when a font arrives. */
export function useRowEnds(node: LookNode): readonly number[] {
  const fonts = useSyncExternalStore(onFonts, () => fontsLoaded);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the browser measures with the fonts that it has.
  return useMemo(() => rowEnds([node])[0]!, [node, fonts]);
}
