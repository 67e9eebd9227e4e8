import { lumvex } from '../../../bridge/client.ts';
import type { ClipsProject } from '../../../shared/records/clipsProject.ts';
import type { LayoutDoc } from '../../../shared/records/framing.ts';
import { buildClipsRecord } from '../../lib/clips/clipsRecord.ts';
import { liveHighlightsOf } from '../../lib/clips/highlights.ts';
import { savedFramingOf } from '../../lib/clips/savedFraming.ts';
import { createAutosave } from '../../lib/flush/createAutosave.ts';
import { isWorthSaving } from '../../lib/framing/isWorthSaving.ts';
import { useReframe } from '../previews/useReframe.ts';
import type { ClipsFields, GetClips, SetClips } from './clipsState.ts';
import { framingKeyOf, heldLayout } from './selectors.ts';

const SAVE_DELAY_MS = 400;

export interface AutosaveOperations {
  /** Saves the recording's record a moment after the last call. */
  persist(): void;
  /** Writes a waiting change at once; never fails. */
  flushNow(): Promise<void>;
  dropPendingSave(): void;
  /** The record as it would be saved at that time; null without a recording. */
  currentClipsProject(now: string): ClipsProject | null;
}

/** A highlight's framing where the user had a hand in it. */
export function ownLayoutOf(state: ClipsFields, id: string): LayoutDoc | null {
  const held = heldLayout(state, id);
  if (!held) return state.savedLayouts[id] ?? null;
  return isWorthSaving(held) ? held.doc : null;
}

const byId = <T>(items: readonly { id: string }[], pick: (id: string) => T | null): Record<string, T> =>
  Object.fromEntries(items.map(({ id }) => [id, pick(id)]).filter(([, value]) => value !== null));

export function autosaveOperations(set: SetClips, get: GetClips): AutosaveOperations {
  function currentClipsProject(now: string): ClipsProject | null {
    const state = get();
    const { sourcePath: path, durationSec, hash, proxyPath, highlights } = state;
    if (!path || !hash) return null;
    const previews = useReframe.getState().byClip;
    const layouts = byId(highlights, (id) => ownLayoutOf(state, id));
    const framing = byId(liveHighlightsOf(highlights), (id) =>
      savedFramingOf(previews[framingKeyOf(state, id)]),
    );
    return buildClipsRecord(state, { source: { path, durationSec, hash }, proxyPath, layouts, framing }, now);
  }

  const { schedule, flush, forget } = createAutosave({
    delayMs: SAVE_DELAY_MS,
    build: () => currentClipsProject(new Date().toISOString()),
    write(record) {
      set({ createdAt: record.createdAt });
      return lumvex().clipsSaveProject(record);
    },
  });

  return { persist: schedule, flushNow: flush, dropPendingSave: forget, currentClipsProject };
}
