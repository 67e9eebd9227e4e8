/*
 * Shows how each stretch of the cut is framed, and offers to change it. Layout documents, pieces
 * and people's cards are turned into cells for all sources and sorted into one row; clicking a
 * cell seeks to it, and its menu punches in, punches out or opens the framing editor. While that
 * editor is open, each source's pins and shot changes are laid over the same lane.
 */
import { type MouseEvent, useMemo } from 'react';
import { inOrder } from '../../../../shared/records/time.ts';
import { streetLayoutKey } from '../../../lib/framing/layoutKeys.ts';
import { openContextMenu } from '../../../lib/menu/openContextMenu.ts';
import { type FrameCell, frameCells, frameCellTip } from '../../../lib/street/dock/frameCells.ts';
import { closerReason } from '../../../lib/street/people/themes.ts';
import { placeBlocks } from '../../../lib/timeline/laneBlocks.ts';
import { useLayoutDoc } from '../../../store/framing/useLayoutDoc.ts';
import { useReframe } from '../../../store/previews/useReframe.ts';
import { cardsOf } from '../../../store/street/people/cards.ts';
import { useFaceScan } from '../../../store/street/useFaceScan.ts';
import { useStreet } from '../../../store/street/useStreet.ts';
import { useStreetPieces } from '../../../store/street/useStreetPieces.ts';
import { useDock } from '../../timeline/dockContext.ts';
import { Lane } from '../../timeline/lanes/Lane.tsx';
import { FrameMarks } from './FrameMarks.tsx';
import { LaneCell } from './LaneCell.tsx';

function useFrameCells(): FrameCell[] {
  const pieces = useStreetPieces();
  const sources = useStreet((state) => state.sources);
  const people = useStreet((state) => state.people);
  const whoTalks = useStreet((state) => state.whoTalks);
  const framings = useLayoutDoc((state) => state.byClip);
  const previews = useReframe((state) => state.byClip);
  const scans = useFaceScan((state) => state.bySource);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `cardsOf` reads these from the stores.
  return useMemo(() => {
    const cells = sources.flatMap((source) => {
      // A source without a layout document adds no cells, and the others are still shown.
      const doc = framings[streetLayoutKey(source.id)]?.doc;
      return doc ? frameCells(doc, pieces, source.id, cardsOf(source)) : [];
    });
    // Cells arrive grouped by source although the sources can alternate in the cut: starts of 0
    // and 10 from one and 5 from the next come as 0, 10, 5. Sorting matters beyond looks, since
    // the arrow keys follow the order of the buttons and the first cell is the tab stop.
    return inOrder(cells);
  }, [pieces, sources, people, whoTalks, framings, previews, scans]);
}

function openMenu(event: MouseEvent, { start, track }: FrameCell): void {
  event.preventDefault();
  // A reason disables "Closer here" and is shown with it; without one, nothing is spread into the
  // item.
  const reason = closerReason(track);
  const items = [
    { id: 'closer', label: 'Closer here', ...(reason && { disabled: true, disabledReason: reason }) },
    { id: 'whole', label: 'Whole shot here' },
    { id: 'edit', label: 'Edit frame' },
  ];
  openContextMenu(event, items, (id) => {
    const { setPlayhead, punchInOn, punchOutFrom, setFramingOpen } = useStreet.getState();
    // Must come first: neither punch call is given a time, so the place has to be set in the store
    // beforehand. It is the start of the cell, not the point that was clicked.
    setPlayhead(start);
    if (id === 'closer') punchInOn(track);
    else if (id === 'whole') punchOutFrom();
    else setFramingOpen(true);
  });
}

/** How the cut is framed; while the framing editor is open, also its pins and changes of shot. */
export function StreetPunchLane() {
  const { scale, window, seek } = useDock();
  const sources = useStreet((state) => state.sources);
  const isEditing = useStreet((state) => state.framingOpen);
  const cells = useFrameCells();
  // Without cells the whole lane goes, and the pins and shot changes with it, even while the
  // framing editor is open.
  if (cells.length === 0) return null;
  return (
    <Lane name="Frame" data-row="frame" data-editing={isEditing || undefined}>
      {placeBlocks(cells, scale, window).map((placed, index) => {
        // `placed` goes to LaneCell whole for its position, while the colour, tip and handlers
        // come from the cell inside it.
        const { block: cell } = placed;
        return (
          <LaneCell
            // biome-ignore lint/suspicious/noArrayIndexKey: a cell has no name, and its time changes during a drag.
            key={index}
            placed={placed}
            color={cell.color}
            isFirst={index === 0}
            title={frameCellTip(cell)}
            data-frame={cell.punched ? 'closer' : 'rest'}
            data-by-hand={cell.manual || undefined}
            onClick={() => seek(cell.start)}
            onContextMenu={(event) => openMenu(event, cell)}
          >
            {placed.showLabel && cell.label}
          </LaneCell>
        );
      })}
      {isEditing && sources.map(({ id }) => <FrameMarks key={id} sourceId={id} />)}
    </Lane>
  );
}
