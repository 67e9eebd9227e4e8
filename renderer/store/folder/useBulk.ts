import { create } from 'zustand';
import { patched } from '../../../shared/general/patched.ts';
import { MUSIC_VOLUME } from '../../../shared/looks/defaultLooks.ts';
import type { Piece } from '../../../shared/records/pieces.ts';
import { EMPTY_EDITS, type WordEdits } from '../../../shared/records/words.ts';
import { defaultOutputPath } from '../../lib/exports/outputPaths.ts';
import type { BulkClip } from '../../lib/folder/bulkClip.ts';
import { piecesPatch } from '../../lib/pieces/clipPieces.ts';
import { changeClip } from '../../lib/queue/clipEdit.ts';
import { emptyHistory } from '../../lib/undo/history.ts';
import type { UndoLabel } from '../../lib/undo/undoLabels.ts';
import { wordEditLabel } from '../../lib/undo/wordEditLabel.ts';
import { type ClipHistory, clipHistory } from '../queue/clipHistory.ts';
import {
  AT_START,
  type ClipListOperations,
  type ClipSelection,
  clipListOperations,
} from '../queue/clipList.ts';

export type NewBulkClip = Pick<BulkClip, 'path' | 'name' | 'durationSec'>;

interface BulkState extends ClipSelection, ClipListOperations<BulkClip> {
  clips: readonly BulkClip[];
  history: ClipHistory;
  addClips(items: readonly NewBulkClip[], outputDir: string): void;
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

  /** Each exported video gets one of the folder's tracks at random. */
  musicFolder: string | null;
  musicTracks: readonly string[];
  musicVolume: number;
  setMusicFolder(picked: { folder: string; tracks: readonly string[] }): void;
  setMusicVolume(volume: number): void;
  clearMusic(): void;
}

/** Counted up for as long as the page lives: a removed clip's id is never given to another. */
let bulkIdSeq = 0;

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

  ...clipListOperations({
    clips: () => get().clips,
    selection: get,
    write: (selection, clips = get().clips) => set({ ...selection, clips }),
  }),

  writePieces: (id, pieces) =>
    set(({ clips }) => ({
      clips: changeClip(clips, id, (clip) => patched(clip, piecesPatch(clip, pieces))),
    })),
  writeWordEdits: (id, wordEdits) =>
    set(({ clips }) => ({ clips: changeClip(clips, id, (clip) => patched(clip, { wordEdits })) })),
  setWordEdits(id, wordEdits, pieces) {
    const before = get().clips.find((clip) => clip.id === id)?.wordEdits;
    bulkSteps.begin(id, wordEditLabel(before ?? EMPTY_EDITS, wordEdits));
    set(({ clips }) => ({
      clips: changeClip(clips, id, (clip) =>
        patched(clip, { ...(pieces && piecesPatch(clip, pieces)), wordEdits }),
      ),
    }));
  },
  beginBulkTrim: bulkSteps.begin,
  cancelBulkTrim: bulkSteps.cancel,
  undoBulk: bulkSteps.undo,
  redoBulk: bulkSteps.redo,

  musicFolder: null,
  musicTracks: [],
  musicVolume: MUSIC_VOLUME,
  setMusicFolder: ({ folder, tracks }) => set({ musicFolder: folder, musicTracks: tracks }),
  setMusicVolume: (musicVolume) => set({ musicVolume }),
  clearMusic: () => set({ musicFolder: null, musicTracks: [] }),
}));
