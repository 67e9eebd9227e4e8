import { clamp } from '../../../shared/general/clamp.ts';
import type { Piece } from '../../../shared/records/pieces.ts';
import { roundMs } from '../../../shared/records/time.ts';
import { snapSec, snapSecFor, snapTargets } from '../timeline/snapping.ts';
import { edgeSourceSec } from './masterTime.ts';
import type { PieceDraft } from './pieceDraft.ts';
import { keptParts, type PieceBlock, pieceLayout, type SourceOf, trimPiece } from './pieces.ts';

export type Edge = 'start' | 'end';

/** After an end trim the playhead stands this far before the end, so that the piece's last frame shows. */
const END_LEAD_SEC = 0.04;
/** Targets this near the edge's own place are ignored, or the playhead that the last trim parked would hold it. */
const OWN_PLACE_SEC = END_LEAD_SEC + 0.001;
const EDGE_HOLD_PX_PER_SEC = 240;
const EDGE_HOLD_ZONE_PX = 4;
const EDGE_HOLD_MAX_FRAME_MS = 50;
const AT_LIMIT_SEC = 0.0005;

export interface TrimStep {
  draft: PieceDraft;
  /** The source second at the dragged edge. */
  frameSec: number;
}

/** A step that changes nothing is the very record of the step before. */
interface EdgeDrag {
  step(pointerSec: number, snap: boolean): TrimStep;
  /** Creeps outward while the pointer rests at the dock's side; null once the source ends. */
  hold(pointerSec: number, elapsedMs: number): TrimStep | null;
}

const blockOf = (layout: readonly PieceBlock[], id: string) => layout.find(({ piece }) => piece.id === id);

export const edgeMasterSec = ({ at, durationSec }: PieceBlock, edge: Edge): number =>
  edge === 'start' ? at : at + durationSec;

export function beginEdgeDrag(
  from: readonly Piece[],
  sourceOf: SourceOf,
  id: string,
  edge: Edge,
  { playheadSec, pxPerSec, downSec }: { playheadSec: number; pxPerSec: number; downSec?: number },
): EdgeDrag | null {
  const layout = pieceLayout(from, sourceOf);
  const block = blockOf(layout, id);
  const source = block && sourceOf(block.piece);
  if (!source) return null;

  const own = edgeMasterSec(block, edge);
  const grabSec = (downSec ?? own) - own;
  const targets = snapTargets(layout, id, playheadSec).filter((sec) => Math.abs(sec - own) > OWN_PLACE_SEC);
  const secPerPx = pxPerSec > 0 ? 1 / pxPerSec : 0;
  const outward = edge === 'end' ? 1 : -1;
  const kept = keptParts(block.piece, source);
  const limit = edge === 'end' ? own + source.maxSec - kept.at(-1)![1] : own - kept[0]![0] + source.minSec;

  const unmoved: TrimStep = { draft: { pieces: from, shift: null }, frameSec: block.piece[edge] };
  let last = unmoved;
  let creptSec = 0;
  const edgeAt = (pointerSec: number) => pointerSec - grabSec + outward * creptSec;
  const isUnmoved = (masterSec: number) => Math.abs(masterSec - own) < secPerPx / 2;

  function stepTo(masterSec: number): TrimStep {
    const sourceSec = isUnmoved(masterSec) ? null : edgeSourceSec(from, sourceOf, id, edge, masterSec);
    const pieces = sourceSec === null ? from : trimPiece(from, sourceOf, id, { [edge]: sourceSec });
    if (pieces === from) return unmoved;
    const trimmed = blockOf(pieceLayout(pieces, sourceOf), id);
    if (!trimmed) return last;
    const lostSec = roundMs(block!.durationSec - trimmed.durationSec);
    // The edge moved through cut stretches only.
    if (lostSec === 0) return unmoved;
    const frameSec = trimmed.piece[edge];
    if (frameSec === last.frameSec) return last;
    return { draft: { pieces, shift: edge === 'start' ? { id, sec: lostSec } : null }, frameSec };
  }

  function place(masterSec: number): TrimStep {
    last = stepTo(masterSec);
    return last;
  }

  return {
    step(pointerSec, snap) {
      const sec = edgeAt(pointerSec);
      return place(snap && !isUnmoved(sec) ? snapSec(sec, targets, snapSecFor(pxPerSec)) : sec);
    },
    hold(pointerSec, elapsedMs) {
      const roomSec = outward * (limit - edgeAt(pointerSec));
      if (roomSec < AT_LIMIT_SEC || secPerPx === 0) return null;
      creptSec += Math.min((EDGE_HOLD_PX_PER_SEC * secPerPx * elapsedMs) / 1000, roomSec);
      return place(edgeAt(pointerSec));
    },
  };
}

export const atDockEdge = (edge: Edge, clientX: number, dock: { left: number; right: number }): boolean =>
  edge === 'end' ? clientX >= dock.right - EDGE_HOLD_ZONE_PX : clientX <= dock.left + EDGE_HOLD_ZONE_PX;

/** A stall of the page must not throw the edge far out. */
export const holdFrameMs = (now: number, last: number): number =>
  clamp(now - last, 0, EDGE_HOLD_MAX_FRAME_MS);

/** Where the playhead goes after a trim; null when the piece doesn't play. */
export function edgeReleaseSec(
  pieces: readonly Piece[],
  sourceOf: SourceOf,
  id: string,
  edge: Edge,
): number | null {
  const block = blockOf(pieceLayout(pieces, sourceOf), id);
  if (!block) return null;
  return edge === 'start' ? block.at : roundMs(block.at + Math.max(0, block.durationSec - END_LEAD_SEC));
}
