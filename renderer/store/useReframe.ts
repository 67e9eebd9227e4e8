import { create } from 'zustand';
import type { ReframeEntry } from '../lib/clips/previewEntry.ts';

interface ReframeState {
  /** By clip id, "clips:<hash>:<highlight id>" or "street:<source id>". */
  byClip: Readonly<Record<string, ReframeEntry>>;
  clear(key: string): void;
}

/** The framing of each clip, before anything is exported. */
export const useReframe = create<ReframeState>((set) => ({
  byClip: {},
  clear: (key) =>
    set((state) => {
      if (!(key in state.byClip)) return state;
      const { [key]: _, ...byClip } = state.byClip;
      return { byClip };
    }),
}));
