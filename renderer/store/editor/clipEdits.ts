/*
 * Holds the operations that change how a clip of the editor plays: its pieces, word edits and
 * zooms. Changes go through `change`, which replaces one clip in the queue. Operations that the
 * user can undo wrap that in `edit` from the clip history, while the `write…` ones leave the step
 * to a caller that uses `beginEditorTrim` and `cancelEditorTrim` around them. Clips and history
 * live in the same store, so an undo writes both together.
 */
import { patched } from '../../../shared/general/patched.ts';
import { sameValue } from '../../../shared/general/sameValue.ts';
import type { Piece } from '../../../shared/records/pieces.ts';
import type { Span } from '../../../shared/records/time.ts';
import { EMPTY_EDITS, type WordEdits } from '../../../shared/records/words.ts';
import type { Zoom } from '../../../shared/records/zooms.ts';
import { clipPieces, piecesPatch } from '../../lib/pieces/clipPieces.ts';
import { changeClip } from '../../lib/queue/clipEdit.ts';
import type { QueueClip } from '../../lib/queue/queueClip.ts';
import { UNDO_LABEL, type UndoLabel } from '../../lib/undo/undoLabels.ts';
import { wordEditLabel } from '../../lib/undo/wordEditLabel.ts';
import { withoutIds, withZooms } from '../../lib/zooms/zoomList.ts';
import { type ClipHistory, clipHistory } from '../queue/clipHistory.ts';
import type { GetEditor, SetEditor } from './editorState.ts';

/** What automatic editing decided for a clip. */
interface AutoEditResult {
  wordEdits: WordEdits;
  zooms: readonly Zoom[];
  /**
   * The optional fields are left as they are on the clip when absent, whereas `wordEdits` and
   * `zooms` always replace what was there.
   */
  pieces?: readonly Piece[];
  autoTrim?: Span;
  sourceDims?: QueueClip['sourceDims'];
}

/** What an edit can change of how a clip plays. */
const playedBy = (clip: QueueClip) => ({
  pieces: clipPieces(clip),
  edits: clip.wordEdits ?? EMPTY_EDITS,
  zooms: withoutIds(clip.zooms),
});

/** `write…` operations push no undo step: their callers push one with `beginEditorTrim` first. */
export interface ClipEditOperations {
  writePieces(clipId: string, pieces: readonly Piece[] | null): void;
  writeWordEdits(clipId: string, edits: WordEdits): void;
  /**
   * Pieces given here change in the same step as the words, so one undo takes both back.
   */
  setWordEdits(clipId: string, edits: WordEdits, pieces?: readonly Piece[]): void;
  writeZooms(clipId: string, zooms: readonly Zoom[]): void;
  editZooms(clipId: string, zooms: readonly Zoom[], label: UndoLabel): void;
  setSourceDims(clipId: string, dims: NonNullable<QueueClip['sourceDims']>): void;
  applyAutoEdit(clipId: string, result: AutoEditResult): void;
  /** Remembers the clip for an undo; answers the history as it was. */
  beginEditorTrim(clipId: string, label: UndoLabel): ClipHistory;
  /** Drops the step again when nothing changed since `before`. */
  cancelEditorTrim(before: ClipHistory): void;
  undoEditor(): void;
  redoEditor(): void;
}

/**
 * Keeps no history of its own: it reads and writes through `get` and `set`. That is why the
 * operations below and the undo router can each build one and still share the same steps.
 */
export const editorSteps = (set: SetEditor, get: GetEditor) =>
  clipHistory({
    mode: 'edit',
    id: 'editor',
    read: () => ({ clips: get().queue, history: get().history }),
    // One `set` for both, so no subscriber sees restored clips beside the old history.
    write: ({ clips, history }) => set({ queue: clips, history }),
  });

export function clipEditOperations(set: SetEditor, get: GetEditor): ClipEditOperations {
  const change = (clipId: string, edit: (clip: QueueClip) => QueueClip): void =>
    set(({ queue }) => ({ queue: changeClip(queue, clipId, edit) }));

  const { begin, cancel, edit, undo, redo } = editorSteps(set, get);

  const writeZooms = (clipId: string, zooms: readonly Zoom[]): void =>
    change(clipId, (clip) => withZooms(clip, zooms));

  return {
    writePieces: (clipId, pieces) => change(clipId, (clip) => patched(clip, piecesPatch(clip, pieces))),
    writeWordEdits: (clipId, wordEdits) => change(clipId, (clip) => patched(clip, { wordEdits })),

    setWordEdits(clipId, wordEdits, pieces) {
      // Read before the change, since the label comes from comparing the old edits with the new. A
      // clip without edits gets the general label.
      const before = get().queue.find(({ id }) => id === clipId)?.wordEdits;
      edit(clipId, before ? wordEditLabel(before, wordEdits) : UNDO_LABEL.wordEdit, () =>
        change(clipId, (clip) => patched(clip, { ...(pieces && piecesPatch(clip, pieces)), wordEdits })),
      );
    },

    writeZooms,
    editZooms: (clipId, zooms, label) => edit(clipId, label, () => writeZooms(clipId, zooms)),

    setSourceDims: (clipId, sourceDims) => change(clipId, (clip) => patched(clip, { sourceDims })),

    applyAutoEdit(clipId, { pieces, autoTrim, sourceDims, wordEdits, zooms }) {
      // Each optional part is spread only when present; assigning it directly would overwrite the
      // clip's own value with `undefined`.
      const edited = (clip: QueueClip): QueueClip => ({
        ...clip,
        ...(pieces && piecesPatch(clip, pieces)),
        ...(autoTrim && { autoTrim }),
        ...(sourceDims && { sourceDims }),
        wordEdits,
        zooms,
        autoEdited: true,
      });
      // Zooms are compared without their ids and missing word edits count as `EMPTY_EDITS`, so
      // fresh ids or an empty edit record alone make no step. A result with one cut word, such as
      // `['0|a']`, differs from an unedited clip and does.
      const clip = get().queue.find(({ id }) => id === clipId);
      // Where nothing was found only the marks of automatic editing are new, which nobody could see go.
      if (clip && sameValue(playedBy(clip), playedBy(edited(clip)))) change(clipId, edited);
      else edit(clipId, UNDO_LABEL.autoEdit, () => change(clipId, edited));
    },

    beginEditorTrim: begin,
    cancelEditorTrim: cancel,
    undoEditor: undo,
    redoEditor: redo,
  };
}
