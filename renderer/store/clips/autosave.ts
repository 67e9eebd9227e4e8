import { lumvex } from '../../../bridge/client.ts';
import type { ClipsProject } from '../../../shared/records/clipsProject.ts';
import type { LayoutDoc } from '../../../shared/records/framing.ts';
import { buildClipsRecord, readClipsRecord, type SavedFields } from '../../lib/clips/clipsRecord.ts';
import { liveHighlightsOf } from '../../lib/clips/highlights.ts';
import { savedFramingOf } from '../../lib/clips/savedFraming.ts';
import { isWorthSaving } from '../../lib/framing/isWorthSaving.ts';
import { useReframe } from '../previews/useReframe.ts';
import { endSearch } from '../runs/endJob.ts';
import { createAutosave } from '../shell/createAutosave.ts';
import type { ClipsFields, GetClips, SetClips } from './clipsState.ts';
import { framingKeyOf, heldLayout } from './selectors.ts';

type SavedField = Exclude<keyof SavedFields, 'createdAt'>;

/** What a running search writes again and again. */
export const TOLD_ON_THE_WAY: readonly SavedField[] = ['words', 'transcriptUnpaid', 'transcriptBegun'];

/** All else that the record is built from. `createdAt` is written with the record itself. */
const { createdAt: _, ...savedFields } = readClipsRecord({});
export const SAVED_FIELDS = (Object.keys(savedFields) as SavedField[]).filter(
  (key) => !TOLD_ON_THE_WAY.includes(key),
);

/** Whether a change of the store belongs into the record. Opening a recording is none. */
export function isSavedChange(state: ClipsFields, before: ClipsFields): boolean {
  if (!state.hash || state.hash !== before.hash) return false;
  const isSearching = state.analysis.status === 'running';
  // The first words of a running search would pass for the whole transcript.
  if (!isSearching && before.analysis.status === 'running') return true;
  const watched = [...SAVED_FIELDS, 'proxyPath' as const, ...(isSearching ? [] : TOLD_ON_THE_WAY)];
  return watched.some((key) => state[key] !== before[key]);
}

export interface AutosaveOperations {
  /** Saves the recording's record a moment after the last call. */
  persist(): void;
  /** Writes a waiting change at once; never fails. */
  flushNow(): Promise<void>;
  /** Saves at once what a paid search has found. Its job stays open until a save succeeds. */
  keepFound(jobId: string): Promise<void>;
  /** False while a change waits or its save has failed. */
  isRecordSaved(): boolean;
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

  /** The jobs of searches whose clips stand in no saved record yet. */
  let unsaved: readonly string[] = [];
  const { schedule, flush, isSaved, forget } = createAutosave({
    what: 'these clips',
    build: () => currentClipsProject(new Date().toISOString()),
    async write(record) {
      set({ createdAt: record.createdAt });
      const searches = unsaved;
      await lumvex().clipsSaveProject(record);
      for (const jobId of searches) void endSearch(jobId);
      unsaved = unsaved.filter((jobId) => !searches.includes(jobId));
    },
  });

  return {
    persist: schedule,
    flushNow: flush,
    isRecordSaved: isSaved,
    keepFound(jobId) {
      unsaved = [...unsaved, jobId];
      return flush();
    },
    dropPendingSave() {
      unsaved = [];
      forget();
    },
    currentClipsProject,
  };
}
