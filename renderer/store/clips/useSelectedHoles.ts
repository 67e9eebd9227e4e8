import { useMemo } from 'react';
import type { Span } from '../../../shared/records/time.ts';
import { clipsCutHoles } from '../../lib/jobs/clipsFraming.ts';
import { selectedOf } from './selectors.ts';
import { useClips } from './useClips.ts';

/** What doesn't play of the selected highlight. */
export function useSelectedHoles(): readonly Span[] {
  const words = useClips((state) => state.words);
  const edits = useClips((state) => state.wordEdits);
  const highlight = useClips(selectedOf);
  return useMemo(() => (highlight ? clipsCutHoles(words, edits, highlight) : []), [words, edits, highlight]);
}
