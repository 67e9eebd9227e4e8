/*
 * Turns presses on the piece track into reorders and trims. While a drag runs, it only hands
 * drafts to `onDraft`; the stored list changes at the release, and the draft is cleared when the
 * gesture finishes. Lists are compared by identity throughout, so an unchanged array means there
 * is nothing to draw or store. The keys' trim takes the same path as the pointer's, in a single
 * step.
 */
import { type PointerEvent, useState } from 'react';
import type { Piece } from '../../../shared/records/pieces.ts';
import {
  atDockEdge,
  beginEdgeDrag,
  type Edge,
  edgeReleaseSec,
  holdFrameMs,
  type TrimStep,
} from '../../lib/pieces/edgeDrag.ts';
import { spanAt } from '../../lib/pieces/masterTime.ts';
import { beginReorder, type PieceDraft } from '../../lib/pieces/pieceDraft.ts';
import { assembleSpans, type SourceOf } from '../../lib/pieces/pieces.ts';
import { commitPieces, type PieceTarget } from '../../lib/pieces/pieceTarget.ts';
import { createFrameLoop } from '../../lib/player/frameLoop.ts';
import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import { useDock } from '../timeline/dockContext.ts';
import { usePressGesture } from '../timeline/usePressGesture.ts';

export interface PieceEditing {
  target: PieceTarget;
  /** The stored list. */
  pieces: readonly Piece[];
  sourceOf: SourceOf;
  playhead(): number;
  /** Shows the source frame at a dragged edge. */
  previewFrame(sourceSec: number): void;
  /** What to show during a drag; null at its end. */
  onDraft(draft: PieceDraft | null): void;
}

/** The two drags of the piece track. Each shows a draft, and stores it as one undo step at the release. */
export function usePieceDrags({ target, pieces, sourceOf, playhead, previewFrame, onDraft }: PieceEditing) {
  const { scale, seek, timeAt, sides } = useDock();
  const beginPress = usePressGesture();
  const [liftedId, setLiftedId] = useState<string | null>(null);

  function reorder(event: PointerEvent, id: string): void {
    const downSec = timeAt(event.clientX);
    const orderAt = beginReorder(pieces, sourceOf, id, downSec);
    if (!orderAt) return;
    // The list last shown, which is what the release stores.
    let order = pieces;
    beginPress(event, {
      onClick() {
        target.select(id);
        seek(downSec);
      },
      onStart: () => setLiftedId(id),
      onMove({ clientX }) {
        const next = orderAt(timeAt(clientX));
        if (next !== order) onDraft({ pieces: next, shift: null });
        order = next;
      },
      onEnd() {
        target.select(id);
        // A piece dropped back where it was leaves the stored list as it is, with no undo step.
        if (order !== pieces) commitPieces(target, order, UNDO_LABEL.pieceMove);
      },
      // Nothing to take back: a reorder stores nothing before `onEnd`, and `onFinish` clears the
      // draft.
      onCancel() {},
      onFinish() {
        setLiftedId(null);
        onDraft(null);
      },
    });
  }

  function storeTrim(next: readonly Piece[], id: string, edge: Edge): void {
    // Stored before the seek, because the release time is worked out in the new list. The seek
    // happens even if nothing was stored.
    if (next !== pieces) commitPieces(target, next, UNDO_LABEL.trim);
    const sec = edgeReleaseSec(next, sourceOf, id, edge);
    if (sec !== null) seek(sec);
  }

  function trim(event: PointerEvent, id: string, edge: Edge): void {
    const start = { playheadSec: playhead(), pxPerSec: scale.pxPerSec, downSec: timeAt(event.clientX) };
    const drag = beginEdgeDrag(pieces, sourceOf, id, edge, start);
    if (!drag) return;
    const dock = sides();
    let pointerX = event.clientX;
    let shown: PieceDraft | null = null;

    function show({ draft, frameSec }: TrimStep): void {
      // Until a draft has been shown, a step that leaves the stored pieces alone is skipped, so a
      // press without a change stores nothing. After that, a step back to the start is shown too.
      if (shown ? draft === shown : draft.pieces === pieces) return;
      shown = draft;
      onDraft(draft);
      previewFrame(frameSec);
    }

    // While the pointer rests at the dock's side, the edge creeps on into source that the dock has no room to show.
    let creeps = false;
    let lastFrameAt = 0;
    const creep = createFrameLoop(
      () => {
        const now = performance.now();
        // Creeping ends when the window loses focus or the drag has no further step to give; the
        // next pointer move may start it again.
        const step =
          creeps && document.hasFocus() && drag.hold(timeAt(pointerX), holdFrameMs(now, lastFrameAt));
        lastFrameAt = now;
        if (step) show(step);
        else creeps = false;
      },
      () => creeps,
    );

    beginPress(event, {
      onMove({ clientX, shiftKey }) {
        pointerX = clientX;
        creeps = atDockEdge(edge, clientX, dock);
        if (creeps && !creep.pending) {
          // Set as the loop starts, so the first frame measures from here. Started at 1000 ms, a
          // frame at 1016 ms counts 16 ms, not the time since 0.
          lastFrameAt = performance.now();
          creep.kick();
        }
        show(drag.step(timeAt(clientX), !shiftKey && !creeps));
      },
      onEnd: () => shown && storeTrim(shown.pieces, id, edge),
      onCancel() {
        // If the drag had shown anything, the preview goes back to the frame under the playhead,
        // found in the stored pieces.
        const atPlayhead = shown && spanAt(assembleSpans(pieces, sourceOf), playhead());
        if (atPlayhead) previewFrame(atPlayhead.sourceSec);
      },
      onFinish() {
        // `creeps` may still be true at this point. A frame left running would put a draft back
        // after it was cleared.
        creep.stop();
        onDraft(null);
      },
    });
  }

  /** The keys' way to trim: from the edge's master time by some seconds. */
  function nudgeEdge(id: string, edge: Edge, toSec: number): void {
    // One step of an edge drag, stored at once without a draft. `toSec` is the place to reach, not
    // a distance: an edge at 4 s nudged by 0.1 s arrives as 4.1.
    const drag = beginEdgeDrag(pieces, sourceOf, id, edge, { playheadSec: playhead(), pxPerSec: 0 });
    if (drag) storeTrim(drag.step(toSec, false).draft.pieces, id, edge);
  }

  return { liftedId, reorder, trim, nudgeEdge };
}
