/*
 * Draws who speaks along the cut. Turns and pieces are joined into cells, the stretches nobody is
 * assigned to are worked out beside them, and both are placed for the dock's current scale and
 * window. Clicking a cell seeks to its start, a right-click opens the turn menu for the time under
 * the pointer, and dragging a cell's end runs a gesture that lives outside the component.
 */
import { type PointerEvent, useMemo } from 'react';
import { type TurnCell, turnCells, unlabelledSpans } from '../../../lib/street/dock/turnCells.ts';
import { themeForTurn } from '../../../lib/street/people/themes.ts';
import { isUnsure, type SpeakerTurn } from '../../../lib/street/turns/speakerTurns.ts';
import { placeBlocks } from '../../../lib/timeline/laneBlocks.ts';
import { startTurnEdgeMove } from '../../../store/street/rowGestures.ts';
import { useStreet } from '../../../store/street/useStreet.ts';
import { useStreetPieces, useStreetTurns } from '../../../store/street/useStreetPieces.ts';
import { useDock } from '../../timeline/dockContext.ts';
import { Lane } from '../../timeline/lanes/Lane.tsx';
import { usePressGesture } from '../../timeline/usePressGesture.ts';
import { LaneCell } from './LaneCell.tsx';
import { openTurnMenu } from './openTurnMenu.ts';
import styles from './StreetLanes.module.css';

/**
 * Looked up by the store's `whoTalks`, so the keys must match its values.
 */
const UNLABELLED_TIP = {
  manual: 'Nobody picked here yet — right-click to mark who is talking',
  auto: 'No voices detected — right-click to mark who is talking',
};

/**
 * The mark by hand is tested first, so a forced turn gets that tip without isUnsure being asked.
 */
function tipOf(turn: SpeakerTurn, label: string): string {
  if (turn.forced) return `${label} — marked by hand`;
  return isUnsure(turn) ? `Not sure who this is — maybe ${label}` : label;
}

/** Who talks when. The end of a turn can be dragged; the menu starts, ends, splits and gives turns. */
export function SpeakerLane() {
  // `window` is the dock's view window here and hides the browser's global of that name throughout
  // the component.
  const { scale, window, seek, timeAt } = useDock();
  const pieces = useStreetPieces();
  const turns = useStreetTurns();
  const sources = useStreet((state) => state.sources);
  const people = useStreet((state) => state.people);
  const whoTalks = useStreet((state) => state.whoTalks);
  // Scale and window are not dependencies: zooming or scrolling places the same cells anew without
  // joining turns and pieces again.
  const cells = useMemo(() => turnCells(turns, pieces), [turns, pieces]);
  const unlabelled = useMemo(() => unlabelledSpans(turns, sources, pieces), [turns, sources, pieces]);
  const beginPress = usePressGesture();
  // Unlabelled stretches alone keep the lane on screen, because a right-click on them is how a
  // speaker gets marked when no turn exists yet.
  if (cells.length === 0 && unlabelled.length === 0) return null;

  // The move is opened on pointer down, before the press is tracked, and `finish` is handed over
  // to close it. Pointer positions reach it as times in the cut.
  function dragEdge(event: PointerEvent, cell: TurnCell): void {
    const { moveTo, finish } = startTurnEdgeMove(cell);
    beginPress(event, { onMove: ({ clientX }) => moveTo(timeAt(clientX)), onFinish: finish });
  }

  return (
    <Lane
      name="Talking"
      aria-label="Who's talking"
      data-row="talking"
      onContextMenu={(event) => openTurnMenu(event, timeAt(event.clientX))}
    >
      {placeBlocks(unlabelled, scale, window).map(({ block, left, width }) => (
        <i
          key={block.start}
          className={styles.unlabelled}
          style={{ left, width }}
          title={UNLABELLED_TIP[whoTalks]}
        />
      ))}
      {placeBlocks(cells, scale, window).map((placed, index) => {
        // `left` and `width` also place the end handle: a cell at 120 that is 80 wide has its
        // handle at 200.
        const { block: cell, left, width, showLabel } = placed;
        const { label, color } = themeForTurn(cell.turn, people);
        // The `|| undefined` on the data attributes below removes them when the answer is no.
        // React would write false as the text "false", and a selector that tests for presence
        // would still match.
        const unsure = isUnsure(cell.turn);
        return (
          <div
            key={cell.key}
            role="none"
            className={styles.turn}
            onContextMenu={(event) => openTurnMenu(event, timeAt(event.clientX), cell)}
          >
            <LaneCell
              placed={placed}
              color={color}
              isFirst={index === 0}
              title={tipOf(cell.turn, label)}
              data-strong={cell.turn.forced || undefined}
              data-unsure={unsure || undefined}
              onClick={() => seek(cell.start)}
            >
              {showLabel && label}
              {unsure && <b>?</b>}
            </LaneCell>
            {cell.edge && (
              <hr
                className={styles.turnEnd}
                style={{ left: left + width }}
                aria-orientation="vertical"
                aria-label={`Move where ${label}'s turn ends`}
                title={`Move where ${label}'s turn ends`}
                onPointerDown={(event) => dragEdge(event, cell)}
              />
            )}
          </div>
        );
      })}
    </Lane>
  );
}
