import { useMemo } from 'react';
import type { TitleLook } from '../../../shared/records/looks.ts';
import { withoutSample } from '../../lib/looks/withoutSample.ts';
import { mergeTitle, selectOwnTitle } from '../editor/titles.ts';
import { useEditor } from '../editor/useEditor.ts';

/** The shared title with the selected Edit clip's own text, mode and intensity, as it is exported. */
export function useSelectedClipTitle(): TitleLook {
  const shared = useEditor((state) => withoutSample(state.title));
  const own = useEditor(selectOwnTitle);
  return useMemo(() => withoutSample(mergeTitle(shared, own)), [shared, own]);
}
