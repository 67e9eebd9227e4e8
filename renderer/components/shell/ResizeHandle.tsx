import type { KeyboardEvent, PointerEvent } from 'react';
import { dragEdge } from '../../lib/layout/dragEdge.ts';
import { clampTimelineH } from '../../lib/layout/panelLayout.ts';
import { commitDockHeight, nextDockHeight } from '../../lib/layout/resizeSteps.ts';
import styles from './ResizeHandle.module.css';

export interface ResizeHandleProps {
  /** As stored; the window may leave room for less. */
  height: number;
  /** As shown. */
  effective: number;
  min: number;
  max: number;
  /** While it is dragged. */
  onHeight: (height: number) => void;
  onCommit: (height: number | null) => void;
  label: string;
}

/** The top edge of the dock. */
export function ResizeHandle(props: ResizeHandleProps) {
  const { height, effective, min, max, onHeight, onCommit, label } = props;

  const onPointerDown = (event: PointerEvent) => {
    if (event.button !== 0) return;
    event.preventDefault();
    event.stopPropagation();
    const heightAt = (travel: number) => clampTimelineH(effective - travel);
    dragEdge(event, {
      axis: 'y',
      onMove: (travel) => onHeight(heightAt(travel)),
      onEnd: (travel) =>
        onCommit(
          travel === null ? null : commitDockHeight({ stored: height, effective, next: heightAt(travel) }),
        ),
    });
  };

  const onKeyDown = (event: KeyboardEvent) => {
    const next = nextDockHeight({ stored: height, effective, key: event.key, shiftKey: event.shiftKey });
    if (next === null) return;
    event.preventDefault();
    event.stopPropagation();
    onCommit(next);
  };

  return (
    <div
      role="separator"
      aria-orientation="horizontal"
      aria-label={`Resize ${label}`}
      aria-valuemin={min}
      aria-valuemax={max}
      aria-valuenow={effective}
      title={`Drag to resize ${label} · ↑↓ to adjust`}
      tabIndex={0}
      className={styles.dock}
      onPointerDown={onPointerDown}
      onKeyDown={onKeyDown}
    />
  );
}
