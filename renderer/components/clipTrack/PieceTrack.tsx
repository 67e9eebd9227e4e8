/*
 * Lays the pieces of a clip out as buttons on the dock's time scale, with two trim handles on the
 * selected one. Pointer drags are left to `usePieceDrags`, whose draft comes back through the
 * props and replaces the stored pieces in the layout. The menu and the keys act on the piece
 * target directly, and a refusal is told by a toast.
 */
import { type KeyboardEvent, type MouseEvent, useMemo } from 'react';
import { arrowDirection } from '../../lib/keys/arrowDirection.ts';
import { EXTRA_WINDOW_KEYS } from '../../lib/menu/menuKeys.ts';
import { openContextMenu } from '../../lib/menu/openContextMenu.ts';
import { describesDefaultPiece } from '../../lib/pieces/clipPieces.ts';
import { edgeMasterSec } from '../../lib/pieces/edgeDrag.ts';
import { moveBlock, type PieceDraft, rippleShift, shownSelection } from '../../lib/pieces/pieceDraft.ts';
import { pieceLayout } from '../../lib/pieces/pieces.ts';
import {
  commitPieces,
  removePieceNamed,
  removeRefusal,
  resetPieces,
  splitAt,
  splitRefusal,
} from '../../lib/pieces/pieceTarget.ts';
import { timeToPx } from '../../lib/timeline/viewWindow.ts';
import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import { showToast } from '../../store/shell/toast.ts';
import { useDock } from '../timeline/dockContext.ts';
import { EdgeSlider } from '../timeline/EdgeSlider.tsx';
import styles from './PieceTrack.module.css';
import { type PieceEditing, usePieceDrags } from './usePieceDrags.ts';

const CULL_PAD_PX = 12;
const HANDLE_W = 11;
const KEY_STEP_SEC = 0.1;

/**
 * Made to be spread into a menu item: without a reason it spreads nothing, and the item stays
 * enabled.
 */
const refusedBy = (reason: string | null) => reason && { disabled: true, disabledReason: reason };
const say = (refusal: string | null) => refusal && showToast(refusal);

interface PieceTrackProps extends PieceEditing {
  selected: string | null;
  draft: PieceDraft | null;
}

/** One block for each piece of a clip: select, reorder, trim, split and take out. */
export function PieceTrack(props: PieceTrackProps) {
  const { target, pieces, sourceOf, selected, draft, playhead } = props;
  const { scale, widthPx, seek, timeAt } = useDock();
  const { liftedId, reorder, trim, nudgeEdge } = usePieceDrags(props);
  const blocks = useMemo(
    () => rippleShift(pieceLayout(draft?.pieces ?? pieces, sourceOf), draft?.shift),
    [draft, pieces, sourceOf],
  );
  const selectedId = shownSelection(blocks, selected);
  // A single piece has nowhere to go, so its press starts no reorder.
  const movable = blocks.length > 1;

  function openMenu(event: MouseEvent, id: string): void {
    event.preventDefault();
    event.stopPropagation();
    // Opened by key, the menu stands in the block's middle, which nobody pointed at.
    const sec = event.button === -1 ? playhead() : timeAt(event.clientX);
    // `sec` is settled when the menu opens. The check here and the split after the pick use that
    // same time, even if the playhead has moved on in between.
    const items = [
      { id: 'split', label: 'Split here', ...refusedBy(splitRefusal(target, sec)) },
      { id: 'remove', label: 'Take this piece out', danger: true, ...refusedBy(removeRefusal(target, id)) },
      ...(describesDefaultPiece(target.source(), target.pieces())
        ? []
        : [{ id: 'whole', label: 'Use the whole clip' }]),
    ];
    // The last branch takes any other id as 'whole', so a new menu item needs its own branch
    // before it.
    openContextMenu(event, items, (picked) => {
      if (picked === 'split') say(splitAt(target, sec));
      else if (picked === 'remove') say(removePieceNamed(target, id));
      else resetPieces(target, { currentTime: playhead, seek });
    });
  }

  function onKeyDown(event: KeyboardEvent, id: string, index: number): void {
    // The plain arrows stay with the playhead.
    const direction = event.altKey && arrowDirection(event.key);
    // Leaves before the event is stopped, so that other keys still reach the handlers further out.
    if (!direction && !EXTRA_WINDOW_KEYS.includes(event.key)) return;
    event.preventDefault();
    event.stopPropagation();
    // The target index is counted in the blocks on show: block 1 with direction -1 asks for place
    // 0. Removal needs the focused piece to be the selected one as well; otherwise the key is
    // taken and nothing changes.
    if (direction)
      commitPieces(target, moveBlock(pieces, blocks, id, index + direction), UNDO_LABEL.pieceMove);
    else if (id === selectedId) say(removePieceNamed(target, id));
  }

  return (
    <>
      {blocks.flatMap((block, index) => {
        const { id } = block.piece;
        const left = timeToPx(block.at, scale);
        // Keeps a very short piece visible: 0.01 s at 50 px per second would be half a pixel, and
        // is drawn 2 px wide.
        const width = Math.max(2, block.durationSec * scale.pxPerSec);
        // The pad leaves room for handles that reach 5.5 px past their block. In a window 800 px
        // wide, a block starting at 812 is still drawn and one at 813 is left out.
        if (left + width < -CULL_PAD_PX || left > widthPx + CULL_PAD_PX) return [];
        // The `!` counts on `sourceOf` knowing every piece that has a block. For a block from 100
        // to 300 px, inner handles start at 94.5 and 294.5, centred on the edges; on the first
        // block the left one starts at 100, and on the last the right one at 289.
        const { minSec, maxSec } = sourceOf(block.piece)!;
        // The outermost handles lie inside their block: half of them would be cut off.
        const handleLeft = {
          start: left - (index === 0 ? 0 : HANDLE_W / 2),
          end: left + width - (index === blocks.length - 1 ? HANDLE_W : HANDLE_W / 2),
        };
        // A click with `detail` 0 comes from the keyboard or an assistive tool and selects here.
        // With several blocks, a pointer click is answered by the gesture that `reorder` begins,
        // which also seeks.
        return [
          <button
            key={id}
            type="button"
            className={styles.piece}
            style={{ left, width }}
            aria-label={`Piece ${index + 1}`}
            aria-pressed={id === selectedId}
            aria-keyshortcuts="Alt+ArrowLeft Alt+ArrowRight Delete"
            data-space-plays
            data-movable={movable || undefined}
            data-lifted={id === liftedId || undefined}
            onPointerDown={(event) => movable && reorder(event, id)}
            onClick={({ detail }) => detail === 0 && target.select(id)}
            onKeyDown={(event) => onKeyDown(event, id, index)}
            onContextMenu={(event) => openMenu(event, id)}
          />,
          ...(id === selectedId ? (['start', 'end'] as const) : []).map((edge) => (
            <EdgeSlider
              key={`${id}:${edge}`}
              className={styles.handle}
              style={{ left: handleLeft[edge], width: HANDLE_W }}
              aria-label={`Trim ${edge}`}
              title={`Trim ${edge}`}
              sec={block.piece[edge]}
              range={[minSec, maxSec]}
              stepSec={KEY_STEP_SEC}
              onNudge={(deltaSec) => nudgeEdge(id, edge, edgeMasterSec(block, edge) + deltaSec)}
              onPointerDown={(event) => trim(event, id, edge)}
              onContextMenu={(event) => openMenu(event, id)}
            />
          )),
        ];
      })}
    </>
  );
}
