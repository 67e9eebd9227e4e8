import { clipsAutoEditBlocker } from '../../../store/clips/autoEdit.ts';
import { useClips } from '../../../store/clips/useClips.ts';
import { useAutoEditRuns } from '../../../store/words/useAutoEditRuns.ts';

/** Why these highlights can't be edited automatically now, or null. */
export const useAutoEditBlocker = (ids: readonly string[]): string | null =>
  clipsAutoEditBlocker(
    useClips(({ words }) => words.length > 0),
    useAutoEditRuns(({ running }) => ids.some((id) => id in running)),
  );
