import type { KeyboardEvent, MouseEvent } from 'react';
import { shortcutLabel } from '../../lib/keys/shortcutLabels.ts';
import { openContextMenu } from '../../lib/menu/openContextMenu.ts';
import { pieceSpans } from '../../lib/pieces/masterTime.ts';
import type { MasterSpan } from '../../lib/pieces/pieces.ts';
import { type PieceTarget, removePieceNamed, removeRefusal } from '../../lib/pieces/pieceTarget.ts';
import { timeToPx, type WindowScale } from '../../lib/timeline/viewWindow.ts';
import { showToast } from '../../store/toast.ts';
import styles from './PieceRow.module.css';

export interface PieceRowProps {
  /** The clip's name, on its first piece. */
  name: string;
  spans: readonly MasterSpan[];
  scale: WindowScale;
  /** Null: the pieces can't be edited. */
  target: PieceTarget | null;
  selectedId: string | null;
  splitHere: () => void;
}

/** The pieces of the clip on stage, end to end. */
export function PieceRow({ name, spans, scale, target, selectedId, splitHere }: PieceRowProps) {
  const ids = [...new Set(spans.map(({ piece }) => piece.id))];

  const remove = (id: string) => {
    const refusal = target && removePieceNamed(target, id);
    if (refusal) showToast(refusal);
  };

  const onKeyDown = (event: KeyboardEvent, id: string) => {
    if (event.key === 'Enter') target?.select(id);
    else if (event.key === 'Delete' || event.key === 'Backspace') remove(id);
    else return;
    event.preventDefault();
    event.stopPropagation();
  };

  const onContextMenu = (event: MouseEvent, id: string) => {
    event.preventDefault();
    if (!target) return;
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
    if (openContextMenu(event, items, (picked) => (picked === 'split' ? splitHere() : remove(id))))
      target.select(id);
  };

  return (
    <div className={styles.row}>
      {ids.map((id, index) => {
        const parts = pieceSpans(spans, id);
        const { at } = parts[0]!;
        const last = parts.at(-1)!;
        const left = timeToPx(at, scale);
        const label = ids.length > 1 ? `${name}, piece ${index + 1}` : name;
        return (
          <button
            key={id}
            type="button"
            data-space-plays
            aria-pressed={id === selectedId}
            aria-label={label}
            title={label}
            className={styles.piece}
            style={{ left, width: timeToPx(last.at + last.end - last.start, scale) - left - 2 }}
            onClick={() => target?.select(id)}
            onKeyDown={(event) => onKeyDown(event, id)}
            onContextMenu={(event) => onContextMenu(event, id)}
          >
            {index === 0 && <span>{name}</span>}
          </button>
        );
      })}
    </div>
  );
}
