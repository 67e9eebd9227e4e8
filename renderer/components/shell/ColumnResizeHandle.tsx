import { type KeyboardEvent, type PointerEvent, useRef } from 'react';
import { dragEdge } from '../../lib/layout/dragEdge.ts';
import type { Side } from '../../lib/layout/panelLayout.ts';
import { nextColumnWidth } from '../../lib/layout/resizeSteps.ts';
import styles from './ResizeHandle.module.css';

export interface ColumnResizeHandleProps {
  /** As stored; the window may leave room for less. */
  width: number;
  /** As shown. */
  effective: number;
  min: number;
  max: number;
  side: Side;
  /** While it is dragged. */
  onWidth: (width: number) => void;
  onCommit: (width: number | null) => void;
  label: string;
}

/** The inner edge of a column. */
export function ColumnResizeHandle(props: ColumnResizeHandleProps) {
  const { width, effective, min, max, side, onWidth, onCommit, label } = props;
  const handle = useRef<HTMLDivElement>(null);
  const inward = side === 'left' ? 1 : -1;

  const onPointerDown = (event: PointerEvent) => {
    if (event.button !== 0) return;
    event.preventDefault();
    event.stopPropagation();
    dragEdge(event, {
      axis: 'x',
      onMove: (travel) => onWidth(effective + inward * travel),
      onEnd: (travel) => onCommit(travel === null ? null : effective + inward * travel),
    });
  };

  const onKeyDown = (event: KeyboardEvent) => {
    const { key, shiftKey } = event;
    const next = nextColumnWidth({ stored: width, effective, side, key, shiftKey });
    if (next === null) return;
    // The arrows would also step the playhead.
    event.preventDefault();
    event.stopPropagation();
    onCommit(next);
    handle.current?.focus({ preventScroll: true });
  };

  return (
    <div
      ref={handle}
      role="separator"
      aria-orientation="vertical"
      aria-label={`Resize ${label}`}
      aria-valuemin={min}
      aria-valuemax={max}
      aria-valuenow={effective}
      title={`Drag to resize ${label} · ←→ to adjust`}
      tabIndex={0}
      className={`${styles.column} ${styles[side]}`}
      onPointerDown={onPointerDown}
      onKeyDown={onKeyDown}
    />
  );
}
