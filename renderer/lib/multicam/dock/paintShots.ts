import type { Shot } from '../../../../shared/records/multicam.ts';
import { paletteColor } from '../../framing/speakerColors.ts';
import { type TimelineScale, timeToPx } from '../../timeline/viewWindow.ts';

/** Lengths in CSS pixels. */
export interface ShotCanvas {
  context: CanvasRenderingContext2D;
  scale: TimelineScale;
  width: number;
  height: number;
}

/** Fixed, whatever the theme: it lies over footage. */
const OFF_AIR = 'rgb(10 11 14 / 0.62)';
const STRIPE = 'rgb(0 0 0 / 0.28)';
/** In a narrower shot a mark couldn't be made out. */
const MARK_MIN_PX = 6;

/** A shot's visible part: zoomed in, the whole of it can be millions of pixels wide. */
function boxOf({ scale, width }: ShotCanvas, shot: Shot): { left: number; size: number } {
  const left = Math.max(-4, timeToPx(shot.start, scale));
  return { left, size: Math.max(1, Math.min(width + 4, timeToPx(shot.end, scale)) - left) };
}

function paintStripes(
  { context, height }: ShotCanvas,
  left: number,
  size: number,
  step: number,
  slant: number,
) {
  context.save();
  context.beginPath();
  context.rect(left, 0, size, height);
  context.clip();
  context.beginPath();
  for (let x = left - slant; x < left + size; x += step) {
    context.moveTo(x, height);
    context.lineTo(x + slant, 0);
  }
  context.strokeStyle = STRIPE;
  context.lineWidth = step / 3;
  context.stroke();
  context.restore();
}

/** Marks why a shot is on its camera. */
function paintReason(canvas: ShotCanvas, { reason }: Shot, left: number, size: number): void {
  const { context, height } = canvas;
  if (size < MARK_MIN_PX) return;
  if (reason === 'crosstalk') paintStripes(canvas, left, size, 9, height);
  else if (reason === 'breather') paintStripes(canvas, left, size, 4, 0);
  else if (reason === 'manual') {
    context.strokeStyle = '#fff';
    context.lineWidth = 2;
    context.strokeRect(left + 2, 2, size - 4, height - 4);
  }
}

const strengthOf = ({ reason }: Shot): number => (reason === 'fallback' ? 0.5 : 1);

/** The master strip: one cell for each shot, in its camera's colour. */
export function paintCells(canvas: ShotCanvas, shots: readonly Shot[]): void {
  const { context, height } = canvas;
  for (const shot of shots) {
    const { left, size } = boxOf(canvas, shot);
    context.globalAlpha = strengthOf(shot);
    context.fillStyle = paletteColor(shot.camera);
    const isRoomy = size >= MARK_MIN_PX;
    if (isRoomy) {
      context.beginPath();
      context.roundRect(left, 0, size - 1, height, 3);
      context.fill();
    } else context.fillRect(left, 0, size, height);
    context.globalAlpha = 1;
    paintReason(canvas, shot, left, isRoomy ? size - 1 : size);
  }
}

/** A camera's track: lit in its colour where it is on air, dimmed elsewhere. */
export function paintWashes(canvas: ShotCanvas, shots: readonly Shot[], camera: number): void {
  const { context, width, height } = canvas;
  context.fillStyle = OFF_AIR;
  context.fillRect(0, 0, width, height);
  context.fillStyle = paletteColor(camera);
  for (const shot of shots) {
    if (shot.camera !== camera) continue;
    const { left, size } = boxOf(canvas, shot);
    context.clearRect(left, 0, size, height);
    context.globalAlpha = strengthOf(shot) / 4;
    context.fillRect(left, 0, size, height);
    context.globalAlpha = strengthOf(shot);
    context.fillRect(left, 0, size, 2);
    context.fillRect(left, height - 2, size, 2);
    context.globalAlpha = 1;
    paintReason(canvas, shot, left, size);
  }
}
