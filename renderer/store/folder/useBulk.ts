import { create } from 'zustand';
import { patched } from '../../../shared/general/patched.ts';
import type { Piece } from '../../../shared/records/pieces.ts';
import { type BulkClip, defaultOutputPath } from '../../lib/folder/bulkClip.ts';
import { piecesPatch } from '../../lib/pieces/clipPieces.ts';
import { changeClip } from '../../lib/queue/clipEdit.ts';
import { emptyHistory } from '../../lib/undo/history.ts';
import type { UndoLabel } from '../../lib/undo/undoLabels.ts';
import { forgetClipCachesSoon, keepClipCaches } from '../queue/clipCaches.ts';
import { type ClipHistory, clipHistory } from '../queue/clipHistory.ts';

export type NewBulkClip = Pick<BulkClip, 'path' | 'name' | 'durationSec'>;

interface BulkState {
  clips: readonly BulkClip[];
  selectedClipId: string | null;
  /** Counts up with each selection, also of the same clip: what failed for it is then tried again. */
  selections: number;
  selectedPieceId: string | null;
  /** Master seconds of the clip on stage. */
  playhead: number;
  playing: boolean;
  history: ClipHistory;
  addClips(items: readonly NewBulkClip[], outputDir: string): void;
  removeClip(id: string): void;
  /** Puts a removed clip back where it stood. */
  restoreClip(clip: BulkClip, at: number): void;
  selectClip(id: string): void;
  selectPiece(id: string | null): void;
  /** Pushes no undo step: its callers push one with `beginBulkTrim` first. */
  writePieces(id: string, pieces: readonly Piece[] | null): void;
  beginBulkTrim(id: string, label: UndoLabel): ClipHistory;
  cancelBulkTrim(before: ClipHistory): void;
  undoBulk(): void;
  redoBulk(): void;
  setPlayhead(masterSec: number): void;
  setPlaying(playing: boolean): void;
}

export const BULK_DOMAIN = 'bulk';

const AT_START = { selectedPieceId: null, playhead: 0, playing: false } as const;
/** Counted up for as long as the page lives: a removed clip's id is never given to another. */
let bulkIdSeq = 0;

const steps = clipHistory<BulkClip>({
  mode: 'bulk',
  domain: BULK_DOMAIN,
  read: (): BulkState => useBulk.getState(),
  write: (held): void => useBulk.setState(held),
});

/** A folder of videos that share one look. */
export const useBulk = create<BulkState>((set) => ({
  clips: [],
  selectedClipId: null,
  selections: 0,
  ...AT_START,
  history: emptyHistory(),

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
  selectPiece: (selectedPieceId) => set({ selectedPieceId }),
  writePieces: (id, pieces) =>
    set(({ clips }) => ({
      clips: changeClip(clips, id, (clip) => patched(clip, piecesPatch(clip, pieces))),
    })),
  beginBulkTrim: steps.begin,
  cancelBulkTrim: steps.cancel,
  undoBulk: steps.undo,
  redoBulk: steps.redo,
  setPlayhead: (playhead) => set({ playhead }),
  setPlaying: (playing) => set({ playing }),
}));
