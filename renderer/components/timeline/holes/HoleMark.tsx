/*
 * Draws a single cut in the pixel box it is given and turns input on its edges into callbacks. It
 * keeps no state: a press is handed on with the edge it hit, a nudge as a signed number of
 * seconds. The parent works out the new edits and renders again with the moved hole.
 */
import type { MouseEvent, PointerEvent } from 'react';
import type { CutHole } from '../../../../shared/cuts/cutHoles.ts';
import { fmtCutTime } from '../../../lib/format/fmtCutTime.ts';
import type { Edge } from '../../../lib/pieces/edgeDrag.ts';
import { EdgeSlider } from '../EdgeSlider.tsx';
import styles from './CutHoles.module.css';

/**
 * In pixels. CutHoles widens shorter holes to this and shifts a seam left by half of it, so a seam
 * at x = 100 covers 99 to 101.
 */
export const MARK_MIN_W = 2;
const CUT_NUDGE_SEC = 0.01;

interface HoleMarkProps {
  hole: CutHole;
  isSeam: boolean;
  left: number;
  width: number;
  onEdgePress(event: PointerEvent<HTMLElement>, edge: Edge): void;
  onNudge(edge: Edge, deltaSec: number): void;
  onContextMenu(event: MouseEvent): void;
}

/** One hole as a block or a seam, with a handle on each edge that has a kept word beyond it. */
export function HoleMark({ hole, isSeam, left, width, onEdgePress, onNudge, onContextMenu }: HoleMarkProps) {
  // Without a range an edge gets no handle; with neither range the mark still shows and keeps its
  // menu.
  const edges = [
    { edge: 'start', range: hole.startRange, byHand: hole.manualStart },
    { edge: 'end', range: hole.endRange, byHand: hole.manualEnd },
  ] as const;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys reach its menu from its handles.
    <div
      className={isSeam ? styles.seam : styles.hole}
      data-cut
      data-manual={hole.manualStart || hole.manualEnd || undefined}
      style={{ left, width }}
      title={`Cut ${fmtCutTime(hole.start)}–${fmtCutTime(hole.end)} · drag an edge to adjust · right-click for more`}
      onContextMenu={onContextMenu}
    >
      {edges.map(
        ({ edge, range, byHand }) =>
          range && (
            <EdgeSlider
              key={edge}
              className={styles.handle}
              data-edge={edge}
              data-manual={byHand || undefined}
              aria-label={`Cut ${edge} at ${fmtCutTime(hole[edge])}${byHand ? ', set by hand' : ''}`}
              title={`Drag to move where the cut ${edge}s · ←/→ 10 ms, ⇧ 100 ms`}
              sec={hole[edge]}
              range={range}
              stepSec={CUT_NUDGE_SEC}
              onNudge={(deltaSec) => onNudge(edge, deltaSec)}
              onPointerDown={(event) => onEdgePress(event, edge)}
            />
          ),
      )}
    </div>
  );
}
