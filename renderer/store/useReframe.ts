import { create } from 'zustand';
import type { ReframeEntry } from '../lib/clips/previewEntry.ts';
import { patched } from '../lib/patched.ts';
import { without } from '../lib/without.ts';

interface ReframeState {
  /** By clip id, "clips:<hash>:<highlight id>" or "street:<source id>". */
  byClip: Readonly<Record<string, ReframeEntry>>;
  clear(...keys: readonly string[]): void;
}

/** The framing of each clip, before anything is exported. */
export const useReframe = create<ReframeState>((set) => ({
  byClip: {},
  clear: (...keys) => set((state) => patched(state, { byClip: without(state.byClip, keys) })),
}));
