import { type KeyboardEvent, type PointerEvent, useRef } from 'react';
import type { DragPoint } from '../../lib/pointer/pointerDrag.ts';
import { usePointerDrag } from '../controls/usePointerDrag.ts';
import styles from './EdgeHandle.module.css';

interface EdgeHandleProps {
  /** The size as shown, in pixels. */
  effective: number;
  min: number;
  max: number;
  edge: 'left' | 'right' | 'dock';
  label: string;
  /** The size while the pointer is this far from where it was pressed. */
  sizeAt: (travel: number) => number;
  /** What to keep of a drag that ended at a size. */
  kept?: (size: number) => number;
  /** Null for keys that don't resize. */
  nextSize: (key: string, shiftKey: boolean) => number | null;
  onSize: (size: number) => void;
  onCommit: (size: number | null) => void;
}

/** An edge that is dragged with the pointer or moved with the arrow keys. */
export function EdgeHandle(props: EdgeHandleProps) {
  const { edge, label, effective, min, max, sizeAt, kept = (size) => size, onSize, onCommit } = props;
  const handle = useRef<HTMLDivElement>(null);
  const isDock = edge === 'dock';
  const startDrag = usePointerDrag();

  const onPointerDown = (event: PointerEvent<HTMLDivElement>) => {
    if (event.button !== 0) return;
    event.preventDefault();
    event.stopPropagation();
    const sizeOf = ({ dx, dy }: DragPoint) => sizeAt(isDock ? dy : dx);
    startDrag(event, {
      axis: isDock ? 'y' : 'x',
      onMove: (point) => onSize(sizeOf(point)),
      onEnd: (point) => onCommit(kept(sizeOf(point))),
      onClick: () => onCommit(null),
    });
  };

  const onKeyDown = (event: KeyboardEvent) => {
    const next = props.nextSize(event.key, event.shiftKey);
    if (next === null) return;
    // The arrows would also step the playhead.
    event.preventDefault();
    event.stopPropagation();
    onCommit(next);
    handle.current?.focus({ preventScroll: true });
  };

  return (
    // biome-ignore lint/a11y/useSemanticElements: the rules for the space bar look for the role.
    <div
      ref={handle}
      role="separator"
      aria-orientation={isDock ? 'horizontal' : 'vertical'}
      aria-label={`Resize ${label}`}
      aria-valuemin={min}
      aria-valuemax={max}
      aria-valuenow={effective}
      title={`Drag to resize ${label} · ${isDock ? '↑↓' : '←→'} to adjust`}
      tabIndex={0}
      className={`${styles.handle} ${styles[edge]}`}
      onPointerDown={onPointerDown}
      onKeyDown={onKeyDown}
    />
  );
}
