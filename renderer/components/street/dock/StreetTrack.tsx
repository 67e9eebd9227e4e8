/*
 * Shows the pieces of the cut as blocks that can be dragged, trimmed and moved by keyboard or
 * menu. A drag writes to the store as it goes, the new timeline is laid out again, and `spansOf`
 * adjusts what is drawn while a start edge is held. The component keeps just the drag itself, and
 * tells its parent when one begins and ends so that the view can be held. Edge handles belong to
 * the selected piece.
 */
import {
  type CSSProperties,
  type KeyboardEvent,
  type MouseEvent,
  type PointerEvent,
  useMemo,
  useState,
} from 'react';
import { fmtDuration } from '../../../lib/format/fmtDuration.ts';
import { paletteColor } from '../../../lib/framing/speakerColors.ts';
import { arrowDirection } from '../../../lib/keys/arrowDirection.ts';
import { openContextMenu } from '../../../lib/menu/openContextMenu.ts';
import type { PieceBlock } from '../../../lib/pieces/pieces.ts';
import { segmentLayout } from '../../../lib/street/cut/assemble.ts';
import type { StreetSegment } from '../../../lib/street/cut/records.ts';
import { listIndexFor } from '../../../lib/street/dock/dropIndexIn.ts';
import { STREET_ROW_H } from '../../../lib/timeline/dockHeights.ts';
import { placeBlocks } from '../../../lib/timeline/laneBlocks.ts';
import { type RowGesture, startReorder, startTrim } from '../../../store/street/rowGestures.ts';
import { useStreet } from '../../../store/street/useStreet.ts';
import { useDock } from '../../timeline/dockContext.ts';
import { EdgeSlider } from '../../timeline/EdgeSlider.tsx';
import lane from '../../timeline/lanes/Lane.module.css';
import { TrackRow } from '../../timeline/TrackRow.tsx';
import { usePressGesture } from '../../timeline/usePressGesture.ts';
import styles from './StreetTrack.module.css';

type Block = PieceBlock<StreetSegment>;
type Edge = 'start' | 'end';

/** The block as it was at the press, and what of it is held. */
interface Drag {
  block: Block;
  part: Edge | 'body';
}

/**
 * The getter and not a snapshot: calling it inside a handler reads the store at that moment, which
 * matters in a drag that outlives many renders.
 */
const street = useStreet.getState;
const NUDGE_SEC = 0.1;
const EDGE_NAMES = { start: 'Move where this piece starts', end: 'Move where this piece ends' };
/**
 * "start" and "end" double as edge names: openMenu passes them on to trimPieceAt, so those ids
 * cannot be renamed alone.
 */
const MENU = [
  { id: 'start', label: 'Start here' },
  { id: 'end', label: 'End here' },
  { id: 'split', label: 'Split here' },
  { id: 'remove', label: 'Take this piece out', danger: true },
];

/** While a start edge is dragged, the block's end and all that follows stay where they were on the screen. */
function spansOf(blocks: readonly Block[], drag: Drag | null) {
  // Stays 0 up to the held block and then carries over to all later ones, so the pieces before it
  // do not move.
  let shiftSec = 0;
  return blocks.map((block) => {
    if (drag?.part === 'start' && block.piece.id === drag.block.piece.id)
      shiftSec = drag.block.durationSec - block.durationSec;
    // A 10 s piece at 20 s whose start is trimmed until 7 s remain gets a shift of 3 and is drawn
    // from 23 to 30. The next piece now lies at 27 in the cut but is still drawn at 30.
    return { ...block, start: block.at + shiftSec, end: block.at + shiftSec + block.durationSec };
  });
}

/** The cut's pieces end to end, to be reordered, trimmed, split and taken out. */
export function StreetTrack({ onDragging }: { onDragging(isDragging: boolean): void }) {
  const { scale, window, seek, timeAt, showDraftTotal } = useDock();
  const timeline = useStreet((state) => state.timeline);
  const sources = useStreet((state) => state.sources);
  const selectedId = useStreet((state) => state.selectedSegmentId);
  const blocks = useMemo(() => segmentLayout(timeline, sources), [timeline, sources]);
  const [drag, setDrag] = useState<Drag | null>(null);
  const beginPress = usePressGesture();

  function pick({ piece, at }: Block): void {
    street().select(piece.id);
    seek(at);
  }

  function press(event: PointerEvent, block: Block, part: Drag['part']): void {
    // Assigned in `onStart`, so the optional calls cover a move or a finish without a started
    // gesture.
    let gesture: RowGesture | undefined;
    beginPress(event, {
      onStart() {
        gesture = part === 'body' ? startReorder(block.piece.id) : startTrim(block.piece.id, part);
        // Keeps the block with its length from before the drag, which `spansOf` compares with the
        // current one.
        setDrag({ block, part });
        onDragging(true);
      },
      onMove({ clientX }) {
        gesture?.moveTo(timeAt(clientX));
        // Read after the move, so the total shown already includes it.
        showDraftTotal(street().durationSec());
      },
      // A click on an edge handle leaves selection and playhead alone. Clicks from the keyboard do
      // not pass through here; the button's own click handler picks for them.
      onClick: () => part === 'body' && pick(block),
      // Mirrors `onStart`: the gesture is closed before the parent lets go of the held view, and
      // null takes the draft total away.
      onFinish() {
        gesture?.finish();
        setDrag(null);
        onDragging(false);
        showDraftTotal(null);
      },
    });
  }

  function moveByKey(event: KeyboardEvent, { piece }: Block): void {
    // The plain arrows stay with the playhead.
    const direction = event.altKey && arrowDirection(event.key);
    if (!direction) return;
    event.preventDefault();
    // The wanted place among the blocks as laid out: Alt with the forward arrow on the second
    // block gives 1 + 1 = 2. listIndexFor then translates it into an index for the timeline's own
    // list.
    const place = blocks.findIndex((block) => block.piece.id === piece.id) + direction;
    street().moveSegmentTo(piece.id, listIndexFor(timeline, sources, piece.id, place));
  }

  function openMenu(event: MouseEvent, { piece }: Block): void {
    event.preventDefault();
    // Read when the menu opens, because by the time an item is picked the pointer has moved onto
    // the menu.
    const masterSec = timeAt(event.clientX);
    openContextMenu(event, MENU, (id) => {
      // Splitting needs only the time in the cut; the other two act on the piece that was
      // right-clicked.
      if (id === 'split') street().splitAt(masterSec);
      else if (id === 'remove') street().dropSegment(piece.id);
      else street().trimPieceAt(piece.id, id as Edge, masterSec);
    });
  }

  const placed = placeBlocks(spansOf(blocks, drag), scale, window);
  // Searched among the placed blocks, so a selected piece that is not placed gets no handles.
  const selected = placed.find(({ block }) => block.piece.id === selectedId);
  // The place of the source in the list picks the colour, so all pieces of one source share a
  // tone.
  const indexOf = ({ piece }: Block) => sources.findIndex(({ id }) => id === piece.sourceId);
  return (
    <TrackRow
      height={STREET_ROW_H}
      role="group"
      aria-label="Cut"
      data-row="cut"
      data-pulling={(drag && drag.part !== 'body') || undefined}
    >
      {placed.map(({ block, left, width, showLabel }) => {
        const { id } = block.piece;
        // The label's margin below keeps the name readable when the block starts left of the view:
        // a `left` of -40 gives a margin of 40.
        const name = sources[indexOf(block)]?.name;
        return (
          <button
            key={id}
            type="button"
            className={`${lane.block} ${styles.piece}`}
            style={{ left, width, '--tone': paletteColor(indexOf(block)) } as CSSProperties}
            title={`${name} — drag to reorder, right-click to trim, split or remove`}
            aria-pressed={id === selectedId}
            data-space-plays
            data-dragged={(drag?.part === 'body' && drag.block.piece.id === id) || undefined}
            onPointerDown={(event) => press(event, block, 'body')}
            onKeyDown={(event) => moveByKey(event, block)}
            onClick={({ detail }) => detail === 0 && pick(block)}
            onContextMenu={(event) => openMenu(event, block)}
          >
            {showLabel && (
              <span style={{ marginLeft: Math.max(0, -left) }}>
                <b>{name}</b>
                <small className="num">{fmtDuration(block.durationSec)}</small>
              </span>
            )}
          </button>
        );
      })}
      {selected &&
        (['start', 'end'] as const).map((edge) => {
          // The sliders work in the time of the source, from 0 to its full length, or to the
          // piece's end if the source is not found. A nudge sends one bound only: a start of 4
          // moved by 0.1 sends 4.1 and leaves the end out.
          const { block, left, width } = selected;
          const { piece } = block;
          return (
            <EdgeSlider
              key={edge}
              className={styles.edge}
              style={{ left: edge === 'start' ? left : left + width }}
              aria-label={EDGE_NAMES[edge]}
              title={EDGE_NAMES[edge]}
              sec={piece[edge]}
              range={[0, sources[indexOf(block)]?.durationSec ?? piece.end]}
              stepSec={NUDGE_SEC}
              onNudge={(deltaSec) => street().setPieceBounds(piece.id, { [edge]: piece[edge] + deltaSec })}
              onPointerDown={(event) => press(event, block, edge)}
              onContextMenu={(event) => openMenu(event, block)}
            />
          );
        })}
    </TrackRow>
  );
}
