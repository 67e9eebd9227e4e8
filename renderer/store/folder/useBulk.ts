import { create } from 'zustand';
import { patched } from '../../../shared/general/patched.ts';
import { MUSIC_VOLUME } from '../../../shared/looks/defaultLooks.ts';
import type { Piece } from '../../../shared/records/pieces.ts';
import { EMPTY_EDITS, type WordEdits } from '../../../shared/records/words.ts';
import type { BulkClip, StagedClips } from '../../lib/folder/bulkClip.ts';
import { piecesPatch } from '../../lib/pieces/clipPieces.ts';
import { changeClip } from '../../lib/queue/clipEdit.ts';
import { emptyHistory } from '../../lib/undo/history.ts';
import type { UndoLabel } from '../../lib/undo/undoLabels.ts';
import { noteChange } from '../../lib/undo/undoRouter.ts';
import { wordEditLabel } from '../../lib/undo/wordEditLabel.ts';
import { forgetClipCaches } from '../queue/clipCaches.ts';
import { type ClipHistory, clipHistory } from '../queue/clipHistory.ts';
import { AT_START, type ClipSelection } from '../queue/clipList.ts';
import { listSteps } from '../queue/listSteps.ts';
import { type BatchFields, type BatchOperations, batchOperations, NO_BATCH } from './bulkBatch.ts';
import { type BulkListOperations, bulkListOperations } from './bulkList.ts';

interface BulkState extends StagedClips, ClipSelection, BulkListOperations, BatchFields, BatchOperations {
  history: ClipHistory;
  /** Each exported video gets one of the folder's tracks at random. */
  musicFolder: string | null;
  musicTracks: readonly string[];
  musicVolume: number;
  setMusicFolder(picked: { folder: string; tracks: readonly string[] }): void;
  setMusicVolume(volume: number): void;
  clearMusic(): void;
  /** Empties the list and forgets its music and undo steps. */
  reset(): void;
  /** Pushes no undo step: its callers push one with `beginBulkTrim` first. */
  writePieces(id: string, pieces: readonly Piece[] | null): void;
  /** Pushes no undo step either. */
  writeWordEdits(id: string, edits: WordEdits): void;
  /** One undo step; `pieces` where a restored word made them grow. */
  setWordEdits(id: string, edits: WordEdits, pieces?: readonly Piece[]): void;
  beginBulkTrim(id: string, label: UndoLabel): ClipHistory;
  cancelBulkTrim(before: ClipHistory): void;
  undoBulk(): void;
  redoBulk(): void;
}

const NO_MUSIC = { musicFolder: null, musicTracks: [], musicVolume: MUSIC_VOLUME };

export const bulkSteps = clipHistory<BulkClip>({
  mode: 'bulk',
  id: 'bulk',
  read: (): BulkState => useBulk.getState(),
  write: (held): void => useBulk.setState(held),
});

/** A folder of videos that share one look. */
export const useBulk = create<BulkState>((set, get) => ({
  clips: [],
  selectedClipId: null,
  selections: 0,
  ...AT_START,
  history: emptyHistory(),
  noStageClip: false,
  ...NO_BATCH,
  ...NO_MUSIC,

  ...bulkListOperations(set, get),
  ...batchOperations(set, get),

  setMusicFolder: ({ folder, tracks }) => set({ musicFolder: folder, musicTracks: tracks }),
  setMusicVolume: (musicVolume) => set({ musicVolume }),
  clearMusic: () => set({ musicFolder: null, musicTracks: [] }),

  reset() {
    get().cancelBatch();
    // First: a list whose last video can come back keeps its project.
    listSteps.bulk.clear();
    forgetClipCaches(get().clips.map(({ id }) => id));
    set({
      clips: [],
      selectedClipId: null,
      noStageClip: false,
      history: emptyHistory(),
      ...AT_START,
      ...NO_BATCH,
      ...NO_MUSIC,
    });
    // With no clip to price, it only drops the prices that are under way.
    void get().refreshQuotes();
    noteChange();
  },

  writePieces: (id, pieces) =>
    set(({ clips }) => ({
      clips: changeClip(clips, id, (clip) => patched(clip, piecesPatch(clip, pieces))),
    })),
  writeWordEdits: (id, wordEdits) =>
    set(({ clips }) => ({ clips: changeClip(clips, id, (clip) => patched(clip, { wordEdits })) })),
  setWordEdits(id, wordEdits, pieces) {
    const before = get().clips.find((clip) => clip.id === id)?.wordEdits;
    const edited = (clip: BulkClip): BulkClip =>
      patched(clip, { ...(pieces && piecesPatch(clip, pieces)), wordEdits });
    bulkSteps.edit(id, wordEditLabel(before ?? EMPTY_EDITS, wordEdits), () =>
      set(({ clips }) => ({ clips: changeClip(clips, id, edited) })),
    );
  },
  beginBulkTrim: bulkSteps.begin,
  cancelBulkTrim: bulkSteps.cancel,
  undoBulk: bulkSteps.undo,
  redoBulk: bulkSteps.redo,
}));
