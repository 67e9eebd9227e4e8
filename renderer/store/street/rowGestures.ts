// A drag shows itself by writing the store without an undo step. At its end what stood at the press is put back, and
// one operation makes the change: else the step would remember the preview in place of what was before.
import { patched } from '../../../shared/general/patched.ts';
import type { SpeakerEdits } from '../../../shared/records/streetProject.ts';
import { movePiece } from '../../lib/pieces/pieces.ts';
import { edgeSourceSec, trimSegment } from '../../lib/street/cut/assemble.ts';
import { dropIndexIn } from '../../lib/street/dock/dropIndexIn.ts';
import { pieceTime } from '../../lib/street/dock/inPieces.ts';
import type { TurnCell } from '../../lib/street/dock/turnCells.ts';
import { moveBoundary } from '../../lib/street/turns/turnEdits.ts';
import { moveSegmentTo, setPieceBounds } from './cutEdits.ts';
import { moveTurnBoundary } from './people/turns.ts';
import { patchSource, setStreet, sourceOf, street, turnsOf } from './streetState.ts';

export interface RowGesture {
  moveTo(masterSec: number): void;
  finish(): void;
}

export function startReorder(segmentId: string): RowGesture {
  const { timeline, sources } = street();
  let index: number | null = null;
  return {
    moveTo(masterSec) {
      const next = dropIndexIn(timeline, sources, segmentId, masterSec);
      if (next !== index) setStreet({ timeline: movePiece(timeline, segmentId, next) });
      index = next;
    },
    finish() {
      if (index === null) return;
      setStreet({ timeline });
      moveSegmentTo(segmentId, index);
    },
  };
}

export function startTrim(segmentId: string, edge: 'start' | 'end'): RowGesture {
  const { timeline, sources } = street();
  let sourceSec: number | null = null;
  return {
    moveTo(masterSec) {
      sourceSec = edgeSourceSec(timeline, sources, segmentId, edge, masterSec);
      if (sourceSec !== null)
        setStreet({ timeline: trimSegment(timeline, sources, segmentId, { [edge]: sourceSec }) });
    },
    finish() {
      if (sourceSec === null) return;
      setStreet({ timeline });
      setPieceBounds(segmentId, { [edge]: sourceSec });
    },
  };
}

/** Only the marks: a face scan that ends during the drag writes to the same record. */
function showMarks(sourceId: string, { forced }: SpeakerEdits): void {
  const source = sourceOf(sourceId);
  if (source) patchSource(sourceId, { speakers: patched(source.speakers, { forced }) });
}

export function startTurnEdgeMove({ piece, turn }: TurnCell): RowGesture {
  const source = sourceOf(piece.sourceId);
  const turns = source ? turnsOf(source) : [];
  let sourceSec: number | null = null;
  return {
    moveTo(masterSec) {
      sourceSec = pieceTime(piece, masterSec);
      if (source) showMarks(source.id, moveBoundary(source.speakers, turns, turn.id, sourceSec));
    },
    finish() {
      if (!source || sourceSec === null) return;
      showMarks(source.id, source.speakers);
      moveTurnBoundary(source.id, turn.id, sourceSec);
    },
  };
}
