/*
 * Changes the timeline of the cut by splitting, trimming, moving and removing pieces. A library
 * helper works out the new timeline, and `editCut` records it as an undo step if it differs from
 * the stored one. Times called master run along the assembled cut, while a piece's bounds are in
 * its interview's seconds, so a trim at a master time is converted first.
 */
import type { Span } from '../../../shared/records/time.ts';
import { blockAt } from '../../lib/pieces/masterTime.ts';
import { edgeFits, movePiece, removePiece } from '../../lib/pieces/pieces.ts';
import {
  edgeSourceSec,
  segmentLayout,
  splitSegmentPlayingAt,
  trimSegment,
} from '../../lib/street/cut/assemble.ts';
import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import { recordStep } from './recordStep.ts';
import { type StreetFields, setStreet, street } from './streetState.ts';

type Edge = 'start' | 'end';

const LAST_PIECE = 'That is the last piece — replace the interviews to start over.';

function editCut(label: string, timeline: StreetFields['timeline'], also: Partial<StreetFields> = {}): void {
  // Compared by identity: when a helper returns the very same array, nothing has changed and no
  // empty undo step is left behind.
  if (timeline !== street().timeline) recordStep(label, { timeline, ...also });
}

export function splitAt(masterSec: number): void {
  const { timeline, sources } = street();
  editCut(UNDO_LABEL.streetSplit, splitSegmentPlayingAt(timeline, sources, masterSec));
}

/** The bounds are in the interview's seconds. */
export function setPieceBounds(segmentId: string, bounds: Partial<Span>): void {
  const { timeline, sources } = street();
  editCut(UNDO_LABEL.streetTrim, trimSegment(timeline, sources, segmentId, bounds));
}

export function trimPieceAt(segmentId: string, edge: Edge, masterSec: number): void {
  const { timeline, sources } = street();
  const segment = timeline.find(({ id }) => id === segmentId);
  const sourceSec = edgeSourceSec(timeline, sources, segmentId, edge, masterSec);
  if (segment && sourceSec !== null && edgeFits(segment, edge, sourceSec))
    setPieceBounds(segmentId, { [edge]: sourceSec });
}

export function trimHere(edge: Edge): boolean {
  const { timeline, sources, playhead } = street();
  const block = blockAt(segmentLayout(timeline, sources), playhead);
  if (!block) return false;
  trimPieceAt(block.piece.id, edge, playhead);
  // `trimPieceAt` doesn't say whether it did anything, so the unchanged array is the sign of a
  // refused trim.
  if (street().timeline === timeline) return false;
  // The block was found before the trim.
  if (edge === 'start') setStreet({ playhead: block.at });
  return true;
}

export const moveSegmentTo = (segmentId: string, index: number): void =>
  editCut(UNDO_LABEL.streetReorder, movePiece(street().timeline, segmentId, index));

export function dropSegment(segmentId: string): void {
  const { timeline } = street();
  // The last piece is kept and the error shown, without an undo step.
  if (timeline.length <= 1) setStreet({ error: LAST_PIECE });
  else editCut(UNDO_LABEL.streetRemove, removePiece(timeline, segmentId), { selectedSegmentId: null });
}
