/*
 * Turns a right-click at a time of the cut into a context menu, then carries out the chosen turn
 * action. The time is resolved to a piece, its source and a moment within that source, and the
 * last two decide which items are greyed out. The store's turn actions take no time argument, so
 * the playhead has to be moved to the clicked time before one of them runs.
 */
import type { MouseEvent } from 'react';
import { openContextMenu } from '../../../lib/menu/openContextMenu.ts';
import { spanAt } from '../../../lib/pieces/masterTime.ts';
import { pieceTime } from '../../../lib/street/dock/inPieces.ts';
import { laneMenuReasons } from '../../../lib/street/dock/laneMenuReasons.ts';
import type { TurnCell } from '../../../lib/street/dock/turnCells.ts';
import { turnTime } from '../../../lib/street/turns/speakerTurns.ts';
import { UNDO_LABEL } from '../../../lib/undo/undoLabels.ts';
import { sourceOf } from '../../../store/street/streetState.ts';
import { useStreet } from '../../../store/street/useStreet.ts';
import { askWhoTalks, openWhoRow } from '../people/openWhoRow.tsx';
import { startTurnAloud } from '../people/personActions.ts';

const street = useStreet.getState;
const LABELS = { start: 'Who starts talking here…', end: 'End turn here', split: 'Split here' };

/** The speaker lane's menu at a time of the cut; on a cell it also asks whose turn that is. */
export function openTurnMenu(event: MouseEvent, masterSec: number, cell?: TurnCell): void {
  event.preventDefault();
  event.stopPropagation();
  // A clicked cell brings its own piece; without one the piece is looked up by time. A spot with
  // no piece or no source opens nothing.
  const piece = cell?.piece ?? spanAt(street().pieces(), masterSec)?.span;
  const source = sourceOf(piece?.sourceId);
  if (!piece || !source) return;
  // The pointer position is kept as plain numbers because the follow-up rows open later, when an
  // item has been picked.
  const at = { x: event.clientX, y: event.clientY };
  const sourceSec = turnTime(pieceTime(piece, masterSec));
  const reasons = laneMenuReasons(source, sourceSec, street().whoTalks);
  const items = (['start', 'end', 'split'] as const).map((id) => ({
    id,
    label: LABELS[id],
    ...(reasons[id] && { disabled: true, disabledReason: reasons[id] }),
  }));

  function startTurn(personId: string | null): void {
    // Closing the choice with null changes nothing, not even the playhead.
    if (personId === null) return;
    street().setPlayhead(masterSec);
    startTurnAloud(() => street().startTurnHere(personId), personId);
  }

  openContextMenu(event, cell ? [...items, { id: 'who', label: "Who's talking…" }] : items, (id) => {
    if (id === 'start') return openWhoRow(at, { stepLabel: UNDO_LABEL.turnStart, onPick: startTurn });
    if (id === 'who') return cell && askWhoTalks(at, source.id, cell.turn);
    street().setPlayhead(masterSec);
    if (id === 'end') street().endTurnHere();
    else street().splitTurnHere();
  });
}
