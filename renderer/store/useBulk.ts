import { create } from 'zustand';
import { missingOf } from '../lib/clips/unreadable.ts';
import { type BulkClip, defaultOutputPath, selectedBulkClip } from '../lib/folder/bulkClip.ts';
import { installModeActions } from '../lib/modes/modeActions.ts';
import { forgetClipCachesSoon, keepClipCaches } from './clipCaches.ts';
import { clipPlayback } from './clipPlayback.ts';

export type NewBulkClip = Pick<BulkClip, 'path' | 'name' | 'durationSec'>;

interface BulkState {
  clips: readonly BulkClip[];
  selectedClipId: string | null;
  /** Counts up with each selection, also of the same clip: what failed for it is then tried again. */
  selections: number;
  /** Master seconds of the clip on stage. */
  playhead: number;
  playing: boolean;
  addClips(items: readonly NewBulkClip[], outputDir: string): void;
  removeClip(id: string): void;
  /** Puts a removed clip back where it stood. */
  restoreClip(clip: BulkClip, at: number): void;
  selectClip(id: string): void;
  setOutputPath(id: string, outputPath: string): void;
  setPlayhead(masterSec: number): void;
  setPlaying(playing: boolean): void;
}

const AT_START = { playhead: 0, playing: false } as const;
/** Counted up for as long as the page lives: a removed clip's id is never given to another. */
let bulkIdSeq = 0;

/** A folder of videos that share one look. */
export const useBulk = create<BulkState>((set) => ({
  clips: [],
  selectedClipId: null,
  selections: 0,
  ...AT_START,

  addClips: (items, outputDir) =>
    set(({ clips, selectedClipId }) => {
      const added = items.map(
        (item): BulkClip => ({
          ...item,
          id: `bulk-${++bulkIdSeq}-${item.name}`,
          outputPath: defaultOutputPath(outputDir, item.name),
          status: 'queued',
        }),
      );
      return { clips: [...clips, ...added], selectedClipId: selectedClipId ?? added[0]?.id ?? null };
    }),

  removeClip: (id) =>
    set((state) => {
      const index = state.clips.findIndex((clip) => clip.id === id);
      if (index < 0) return state;
      forgetClipCachesSoon(id);
      const clips = state.clips.toSpliced(index, 1);
      if (state.selectedClipId !== id) return { clips };
      return { clips, selectedClipId: (clips[index] ?? clips[index - 1])?.id ?? null, ...AT_START };
    }),

  restoreClip(clip, at) {
    keepClipCaches(clip.id);
    set((state) => {
      if (state.clips.some(({ id }) => id === clip.id)) return state;
      const clips = state.clips.toSpliced(Math.max(0, at), 0, clip);
      return { clips, selectedClipId: state.selectedClipId ?? clip.id };
    });
  },

  selectClip: (id) =>
    set(({ selections }) => ({ selectedClipId: id, selections: selections + 1, ...AT_START })),
  setOutputPath: (id, outputPath) =>
    set(({ clips }) => ({ clips: clips.map((clip) => (clip.id === id ? { ...clip, outputPath } : clip)) })),
  setPlayhead: (playhead) => set({ playhead }),
  setPlaying: (playing) => set({ playing }),
}));

export const bulkPlayback = clipPlayback('bulk', useBulk, selectedBulkClip);

/** Connects Folder to the keys and the timeline that all modes share. */
export function installBulkMode(): void {
  const { transport, subscribePlaying } = bulkPlayback;
  const missing = () => missingOf(selectedBulkClip(useBulk.getState()), 'Add a folder of videos first');
  installModeActions('bulk', { transport, subscribePlaying, keys: () => ({}), missing });
}
