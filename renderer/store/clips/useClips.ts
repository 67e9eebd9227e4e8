/*
 * Assembles the Clips store from the empty source fields and the groups of operations. The groups
 * write through the shared `set` and reach one another's fields and methods through `get`, as
 * opening a recording does to flush a waiting save.
 */
import { create } from 'zustand';
import { patched } from '../../../shared/general/patched.ts';
import { analysisOperations } from './analysis.ts';
import { autosaveOperations } from './autosave.ts';
import { type ClipsState, NO_SOURCE_FIELDS, type SetClips } from './clipsState.ts';
import { exportOperations } from './exports.ts';
import { framingOperations } from './framing.ts';
import { highlightOperations } from './highlightEdits.ts';
import { proxyOperations } from './proxy.ts';
import { sourceOperations } from './source.ts';
import { transcriptOperations } from './transcriptEdits.ts';

/** One long recording, the highlights found in it, and their exports. */
export const useClips = create<ClipsState>((setState, get) => {
  // Zustand replaces the state here instead of merging, so `patched` must return all of it,
  // operations included.
  const set: SetClips = (change) => setState((state) => patched<ClipsState>(state, change), true);
  return {
    ...NO_SOURCE_FIELDS,
    ...sourceOperations(set, get),
    ...proxyOperations(set, get),
    ...analysisOperations(set, get),
    ...highlightOperations(set, get),
    ...transcriptOperations(set, get),
    ...autosaveOperations(set, get),
    ...framingOperations(get),
    ...exportOperations(set, get),
  };
});
