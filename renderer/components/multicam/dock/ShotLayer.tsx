import { useCallback, useLayoutEffect, useRef } from 'react';
import type { Shot } from '../../../../shared/records/multicam.ts';
import type { ShotCanvas } from '../../../lib/multicam/dock/paintShots.ts';
import { type TimelineScale, timeToPx } from '../../../lib/timeline/viewWindow.ts';
import { useCanvasEnv } from '../../controls/useCanvas.ts';
import { useDock } from '../../timeline/dockContext.ts';
import styles from './Tracks.module.css';

/** With more shots in view, handles would cover the tracks: shots are only painted until the user zooms in. */
export const MAX_ADJUSTABLE_SHOTS = 80;

export const shotBox = ({ start, end }: Shot, scale: TimelineScale) => ({
  left: timeToPx(start, scale),
  width: Math.max(1, (end - start) * scale.pxPerSec),
});

interface ShotLayerProps {
  height: number;
  selected: Shot | undefined;
  paint(canvas: ShotCanvas): void;
}

/** Shots on a canvas, since a thousand elements a track would make zooming stutter; and the selected one's ring. */
export function ShotLayer({ height, selected, paint }: ShotLayerProps) {
  const { scale, widthPx: width } = useDock();
  const canvas = useRef<HTMLCanvasElement>(null);

  function drawNow(): void {
    const element = canvas.current;
    const context = element?.getContext('2d');
    if (!element || !context) return;
    const ratio = window.devicePixelRatio || 1;
    const [w, h] = [Math.round(width * ratio), Math.round(height * ratio)];
    if (element.width !== w || element.height !== h) Object.assign(element, { width: w, height: h });
    context.setTransform(ratio, 0, 0, ratio, 0, 0);
    context.clearRect(0, 0, width, height);
    paint({ context, scale, width, height });
  }
  const latest = useRef(drawNow);
  latest.current = drawNow;
  const draw = useCallback(() => latest.current(), []);
  useCanvasEnv(canvas, draw);
  useLayoutEffect(draw);

  return (
    <>
      <canvas ref={canvas} className={styles.shots} style={{ height }} />
      {selected && <i className={styles.selected} style={shotBox(selected, scale)} data-selected-shot />}
    </>
  );
}
