import { createUndoDomain } from '../../lib/undo/createUndoDomain.ts';
import type { ClipsFields, ClipsSnapshot, GetClips, SetClips } from './clipsState.ts';

export const snapshotOf = ({ wordEdits, highlights, region }: ClipsFields): ClipsSnapshot => ({
  wordEdits,
  highlights,
  region,
});

/** The undo steps of the highlights, the word edits and the search range. */
export const clipsSteps = (set: SetClips, get: GetClips) =>
  createUndoDomain<ClipsSnapshot>({
    id: 'clips',
    mode: () => 'clips',
    history: () => get().history,
    setHistory: (history) => set({ history }),
    capture: () => snapshotOf(get()),
    apply: (snapshot, history) => set({ ...snapshot, history }),
  });
