/*
 * Shows the pieces of a clip as buttons over their pictures, and lets them be selected, split and
 * removed. Spans are grouped by piece id, and each group becomes one button with its own
 * `ClipPictures`. Pointer, keys and context menu all act through `target`; where that is null, the
 * pieces are still drawn but can't be changed. Removing goes through `remove`, which shows a toast
 * if it is refused.
 */
import { type KeyboardEvent, type MouseEvent, useMemo } from 'react';
import { shortcutLabel } from '../../lib/keys/shortcutLabels.ts';
import { openContextMenu } from '../../lib/menu/openContextMenu.ts';
import { pieceSpans } from '../../lib/pieces/masterTime.ts';
import type { MasterSpan } from '../../lib/pieces/pieces.ts';
import { type PieceTarget, removePieceNamed, removeRefusal } from '../../lib/pieces/pieceTarget.ts';
import { timeToPx, type WindowScale } from '../../lib/timeline/viewWindow.ts';
import { showToast } from '../../store/shell/toast.ts';
import { ClipPictures } from './ClipPictures.tsx';
import styles from './PieceRow.module.css';

/** Any narrower, and a split is lost among the pictures. */
const GAP_PX = 4;

export interface PieceRowProps {
  path: string;
  /** The clip's name. */
  name: string;
  spans: readonly MasterSpan[];
  scale: WindowScale;
  widthPx: number;
  /** Null: the pieces can't be edited. */
  target: PieceTarget | null;
  selectedId: string | null;
  splitHere: () => void;
}

/** The pieces of the clip on stage, end to end. */
export function PieceRow(props: PieceRowProps) {
  const { path, name, spans, scale, widthPx, target, selectedId, splitHere } = props;
  // A piece may have several spans; the set keeps each id once, in the order of its first span.
  // The memo also keeps the `parts` arrays the same between renders: `ClipPictures` repaints its
  // canvas when it gets a new one.
  const pieces = useMemo(
    () =>
      [...new Set(spans.map(({ piece }) => piece.id))].map((id) => ({ id, parts: pieceSpans(spans, id) })),
    [spans],
  );

  const remove = (id: string) => {
    const refusal = target && removePieceNamed(target, id);
    if (refusal) showToast(refusal);
  };

  // Other keys leave before `preventDefault`, so they still reach the handlers further out. For
  // Enter, the `preventDefault` also holds back the click that the browser would send to the
  // button.
  const onKeyDown = (event: KeyboardEvent, id: string) => {
    if (event.key === 'Enter') target?.select(id);
    else if (event.key === 'Delete' || event.key === 'Backspace') remove(id);
    else return;
    event.preventDefault();
    event.stopPropagation();
  };

  // The browser's own menu is held back even where the pieces can't be edited.
  const onContextMenu = (event: MouseEvent, id: string) => {
    event.preventDefault();
    if (!target) return;
    // Asked before the menu opens, so that a removal which would be refused is greyed out with its
    // reason.
    const refusal = removeRefusal(target, id);
    const items = [
      { id: 'split', label: 'Split at the playhead', hint: shortcutLabel('split') },
      {
        id: 'remove',
        label: 'Remove this piece',
        hint: shortcutLabel('delete'),
        danger: true,
        ...(refusal && { disabled: true, disabledReason: refusal }),
      },
    ];
    // The piece is selected only if the call reports success, not when the menu didn't open.
    if (openContextMenu(event, items, (picked) => (picked === 'split' ? splitHere() : remove(id))))
      target.select(id);
  };

  return (
    <div className={styles.row}>
      {pieces.map(({ id, parts }, index) => {
        const { at } = parts[0]!;
        // The button runs to the end of the last part in timeline seconds: with `at` 8 and source
        // seconds 2 to 5, that is 8 + 5 - 2 = 11. The gap comes off that width, but 2 px stay, so
        // a tiny piece can still be seen.
        const last = parts.at(-1)!;
        const left = timeToPx(at, scale);
        const label = pieces.length > 1 ? `${name}, piece ${index + 1}` : name;
        return (
          <button
            key={id}
            type="button"
            data-space-plays
            aria-pressed={id === selectedId}
            aria-label={label}
            title={label}
            className={styles.piece}
            style={{
              left,
              width: Math.max(2, timeToPx(last.at + last.end - last.start, scale) - left - GAP_PX),
            }}
            // Not on the click: the dock scrubs with the pointer from here on, and the click is its own.
            onPointerDown={({ button }) => button === 0 && target?.select(id)}
            onClick={() => target?.select(id)}
            onKeyDown={(event) => onKeyDown(event, id)}
            onContextMenu={(event) => onContextMenu(event, id)}
          >
            <ClipPictures path={path} spans={parts} scale={scale} widthPx={widthPx} leftPx={left} />
          </button>
        );
      })}
    </div>
  );
}
