import { useMemo } from 'react';
import type { TitleLook } from '../../../shared/records/looks.ts';
import { mergeTitle, selectOwnTitle } from '../editor/titles.ts';
import { useEditor } from '../editor/useEditor.ts';

/** The shared title with the selected Edit clip's own text, mode and intensity. */
export function useSelectedClipTitle(): TitleLook {
  const shared = useEditor((state) => state.title);
  const own = useEditor(selectOwnTitle);
  return useMemo(() => mergeTitle(shared, own), [shared, own]);
}
