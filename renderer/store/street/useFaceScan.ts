/*
 * Keeps one face scan for each interview and runs new ones through the host. A running scan owns a
 * token, and its answer is taken only while the entry still holds that token. Starting, seeding
 * and cancelling all remove the earlier entry first, so a late answer finds another token or no
 * entry and is dropped.
 */
import { create } from 'zustand';
import { lumvex } from '../../../bridge/client.ts';
import { clamp } from '../../../shared/general/clamp.ts';
import { isNum } from '../../../shared/general/typeGuards.ts';
import { without } from '../../../shared/general/without.ts';
import type { FaceScan } from '../../../shared/records/people.ts';
import { orNull, runTokens } from './hostRuns.ts';

interface FaceScanEntry {
  status: 'scanning' | 'done' | 'failed';
  found: FaceScan | null;
  /**
   * Set while a scan runs, null once it has settled or when the scan was seeded.
   */
  token: string | null;
  /** From 0 to 1. */
  pct?: number;
}

interface FaceScanState {
  bySource: Readonly<Record<string, FaceScanEntry>>;
  /** Replaces any scan of the interview. */
  scan(sourceId: string, path: string, end: number, maxPeople: number | null): Promise<void>;
  report(sourceId: string, pct: number): void;
  /** Takes a scan that was saved. */
  seed(sourceId: string, found: FaceScan): void;
  cancel(sourceId: string): void;
}

const newToken = runTokens('s');

/** The faces that were found in each interview. */
export const useFaceScan = create<FaceScanState>((set, get) => {
  const put = (sourceId: string, entry: FaceScanEntry): void =>
    set({ bySource: { ...get().bySource, [sourceId]: entry } });

  return {
    bySource: {},

    async scan(sourceId, path, end, maxPeople) {
      get().cancel(sourceId);
      const token = newToken();
      put(sourceId, { status: 'scanning', found: null, token });
      // Without a limit the field is left out altogether, as spreading false adds nothing.
      const request = { end, ...(maxPeople !== null && { maxPeople }) };
      const found = await orNull(() => lumvex().scanFaces(path, request, token));
      if (get().bySource[sourceId]?.token === token)
        put(sourceId, { status: found ? 'done' : 'failed', found, token: null });
    },

    report(sourceId, reported) {
      const entry = get().bySource[sourceId];
      // A report of 1.2 counts as 1. Reports that come after the scan has settled, are no number
      // or repeat the last value don't touch the store, so subscribers aren't woken.
      const pct = clamp(reported, 0, 1);
      if (entry?.status === 'scanning' && isNum(reported) && pct !== entry.pct)
        put(sourceId, { ...entry, pct });
    },

    seed(sourceId, found) {
      get().cancel(sourceId);
      put(sourceId, { status: 'done', found, token: null });
    },

    cancel(sourceId) {
      const entry = get().bySource[sourceId];
      if (!entry) return;
      // A settled entry has no token, so the host isn't called, but the faces found go all the
      // same and scanOf gives null again.
      const { token } = entry;
      if (token) void orNull(() => lumvex().cancelFaceScan(token));
      set({ bySource: without(get().bySource, [sourceId]) });
    },
  };
});

export const scanOf = (sourceId: string): FaceScan | null =>
  useFaceScan.getState().bySource[sourceId]?.found ?? null;
