import type { Highlight } from '../../../shared/records/clipsProject.ts';
import { liveHighlightsOf } from '../../lib/clips/highlights.ts';
import { createUndoDomain } from '../../lib/undo/createUndoDomain.ts';
import type { ClipsFields, ClipsSnapshot, GetClips, SetClips } from './clipsState.ts';

export const snapshotOf = ({ wordEdits, highlights, region }: ClipsFields): ClipsSnapshot => ({
  wordEdits,
  highlights,
  region,
});

/** What is selected once the highlights are put back: for one that is gone, the one that plays in its place. */
function selectionIn(highlights: readonly Highlight[], { selectedId, playhead }: ClipsFields): string | null {
  if (selectedId === null || highlights.some(({ id }) => id === selectedId)) return selectedId;
  const atPlayhead = liveHighlightsOf(highlights).find(
    ({ start, end }) => start <= playhead && playhead < end,
  );
  return atPlayhead?.id ?? null;
}

/** The undo steps of the highlights, the word edits and the search range. */
export const clipsSteps = (set: SetClips, get: GetClips) =>
  createUndoDomain<ClipsSnapshot>({
    id: 'clips',
    mode: () => 'clips',
    history: () => get().history,
    setHistory: (history) => set({ history }),
    capture: () => snapshotOf(get()),
    apply: (snapshot, history) =>
      set({ ...snapshot, history, selectedId: selectionIn(snapshot.highlights, get()) }),
  });
