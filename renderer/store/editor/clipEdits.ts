import type { Piece } from '../../../shared/records/pieces.ts';
import type { Span } from '../../../shared/records/time.ts';
import type { WordEdits } from '../../../shared/records/words.ts';
import type { Zoom } from '../../../shared/records/zooms.ts';
import {
  applyClipEdit,
  type ClipEditSnapshot,
  changeClip,
  clipEditSnapshot,
  sameClipEdit,
} from '../../lib/clips/clipEdit.ts';
import type { QueueClip } from '../../lib/clips/queueClip.ts';
import { patched } from '../../lib/patched.ts';
import { piecesPatch } from '../../lib/pieces/clipPieces.ts';
import { pushHistory, redoHistory, type UndoHistory, undoHistory } from '../../lib/undo/history.ts';
import { UNDO_LABEL, type UndoLabel } from '../../lib/undo/undoLabels.ts';
import { noteChange, notePush } from '../../lib/undo/undoRouter.ts';
import { wordEditLabel } from '../../lib/undo/wordEditLabel.ts';
import { withZooms } from '../../lib/zooms/zoomList.ts';
import type { GetEditor, SetEditor } from './editorState.ts';

/** What automatic editing decided for a clip. */
export interface AutoEditResult {
  wordEdits: WordEdits;
  zooms: readonly Zoom[];
  pieces?: readonly Piece[];
  autoTrim?: Span;
  sourceDims?: QueueClip['sourceDims'];
}

type EditHistory = UndoHistory<ClipEditSnapshot>;

/** `write…` operations push no undo step: their callers push one with `beginEditorTrim` first. */
export interface ClipEditOperations {
  writePieces(clipId: string, pieces: readonly Piece[] | null): void;
  writeWordEdits(clipId: string, edits: WordEdits): void;
  setWordEdits(clipId: string, edits: WordEdits, pieces?: readonly Piece[]): void;
  writeZooms(clipId: string, zooms: readonly Zoom[]): void;
  editZooms(clipId: string, zooms: readonly Zoom[], label: UndoLabel): void;
  setSourceDims(clipId: string, dims: NonNullable<QueueClip['sourceDims']>): void;
  applyAutoEdit(clipId: string, result: AutoEditResult): void;
  /** Remembers the clip for an undo; answers the history as it was. */
  beginEditorTrim(clipId: string, label: UndoLabel): EditHistory;
  /** Drops the step again when nothing changed since `before`. */
  cancelEditorTrim(before: EditHistory): void;
  undoEditor(): void;
  redoEditor(): void;
}

export const EDITOR_DOMAIN = 'editor';

export function clipEditOperations(set: SetEditor, get: GetEditor): ClipEditOperations {
  const change = (clipId: string, edit: (clip: QueueClip) => QueueClip): void =>
    set(({ queue }) => ({ queue: changeClip(queue, clipId, edit) }));

  const begin = (clipId: string, label: UndoLabel): EditHistory => {
    const { queue, history: before } = get();
    const present = clipEditSnapshot(queue, clipId);
    const history = present.isGone ? before : pushHistory(before, present, sameClipEdit, label);
    if (history !== before) {
      set({ history });
      notePush('edit', EDITOR_DOMAIN);
    }
    return before;
  };

  const step = (way: 'undo' | 'redo'): void => {
    const { queue, history } = get();
    const entry = way === 'undo' ? history.past.at(-1) : history.future[0];
    if (!entry) return;
    // Of the clip that the step names: another one may be selected.
    const present = clipEditSnapshot(queue, entry.snap.clipId);
    const stepped = (way === 'undo' ? undoHistory : redoHistory)(history, present)!;
    set({ history: stepped.history, queue: applyClipEdit(queue, stepped.snapshot) });
  };

  const writeZooms = (clipId: string, zooms: readonly Zoom[]): void =>
    change(clipId, (clip) => withZooms(clip, zooms));

  return {
    writePieces: (clipId, pieces) => change(clipId, (clip) => patched(clip, piecesPatch(clip, pieces))),
    writeWordEdits: (clipId, wordEdits) => change(clipId, (clip) => patched(clip, { wordEdits })),

    setWordEdits(clipId, wordEdits, pieces) {
      const before = get().queue.find(({ id }) => id === clipId)?.wordEdits;
      begin(clipId, before ? wordEditLabel(before, wordEdits) : UNDO_LABEL.wordEdit);
      change(clipId, (clip) => patched(clip, { ...(pieces && piecesPatch(clip, pieces)), wordEdits }));
    },

    writeZooms,
    editZooms(clipId, zooms, label) {
      begin(clipId, label);
      writeZooms(clipId, zooms);
    },

    setSourceDims: (clipId, sourceDims) => change(clipId, (clip) => patched(clip, { sourceDims })),

    applyAutoEdit(clipId, { pieces, autoTrim, sourceDims, wordEdits, zooms }) {
      begin(clipId, UNDO_LABEL.autoEdit);
      change(clipId, (clip) => ({
        ...clip,
        ...(pieces && piecesPatch(clip, pieces)),
        ...(autoTrim && { autoTrim }),
        ...(sourceDims && { sourceDims }),
        wordEdits,
        zooms,
        autoEdited: true,
      }));
    },

    beginEditorTrim: begin,
    cancelEditorTrim(before) {
      const { queue, history } = get();
      const top = history.past.at(-1);
      if (history === before || !top) return;
      if (!sameClipEdit(top.snap, clipEditSnapshot(queue, top.snap.clipId))) return;
      set({ history: before });
      noteChange();
    },

    undoEditor: () => step('undo'),
    redoEditor: () => step('redo'),
  };
}
