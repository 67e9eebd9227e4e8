import { clamp } from '../../../shared/general/clamp.ts';
import { type BoxSize, keepInFrame } from '../../../shared/looks/placement.ts';
import type { Position } from '../../../shared/records/looks.ts';
import { type PointerPress, startPointerDrag } from '../pointer/pointerDrag.ts';

/** Selectors of the markers that stages and their boxes carry. */
export const STAGE = '[data-stage]';
export const OVERLAY_BOX = '[data-overlay]';

/** The least travel that makes a press a drag. */
const DRAG_THRESHOLD_PX = 3;
/** How near to a centre line a box snaps, as a fraction of the frame. */
const SNAP_REACH = 0.026;

/** Whether a box's centre is held on the vertical and on the horizontal centre line. */
export interface Snap {
  v: boolean;
  h: boolean;
}

/** Keeps a dragged centre inside the frame, by the box's size when one is given, and snaps it to the centre lines. */
export function settleDrag(
  wanted: Position,
  box: BoxSize | null,
  aspect: number,
): { position: Position; snap: Snap } {
  const { cx, cy } = box
    ? keepInFrame(wanted, box, aspect)
    : { cx: clamp(wanted.cx, 0.06, 0.94), cy: clamp(wanted.cy, 0.04, 0.96) };
  const snap = { v: Math.abs(cx - 0.5) < SNAP_REACH, h: Math.abs(cy - 0.5) < SNAP_REACH };
  return { position: { cx: snap.v ? 0.5 : cx, cy: snap.h ? 0.5 : cy }, snap };
}

/** Moves the pressed box with the pointer. Without `grab`, its centre at the press, the centre follows the pointer. */
export function beginDrag(
  press: PointerPress,
  onMove: (position: Position, snap: Snap) => void,
  onEnd: (dragged: boolean) => void,
  grab?: Position | null,
  { inFrame = false } = {},
): void {
  const pressed = press.currentTarget as Element;
  const stage = pressed.closest(STAGE)?.getBoundingClientRect();
  if (!stage) return;
  const { width, height } = pressed.getBoundingClientRect();
  const box = inFrame ? { w: width / stage.width, h: height / stage.height } : null;
  const origin = grab ?? {
    cx: (press.clientX - stage.left) / stage.width,
    cy: (press.clientY - stage.top) / stage.height,
  };
  let dragged = false;
  startPointerDrag(press, {
    slop: DRAG_THRESHOLD_PX - 1,
    onMove({ dx, dy }) {
      dragged = true;
      const wanted = { cx: origin.cx + dx / stage.width, cy: origin.cy + dy / stage.height };
      const { position, snap } = settleDrag(wanted, box, stage.width / stage.height);
      onMove(position, snap);
    },
    onFinish: () => onEnd(dragged),
  });
}

/** Scales a box by the pointer's distance from its centre, after a press on one of its corner dots. */
export function beginResize(
  press: PointerPress,
  startSize: number,
  onSize: (size: number) => void,
  onEnd?: () => void,
): void {
  const box = (press.currentTarget as Element).closest(OVERLAY_BOX)?.getBoundingClientRect();
  if (!box) return;
  const distance = ({ clientX, clientY }: { clientX: number; clientY: number }) =>
    Math.hypot(clientX - (box.left + box.width / 2), clientY - (box.top + box.height / 2));
  const startDistance = distance(press) || 1;
  startPointerDrag(press, {
    onMove: (point) => onSize((startSize * distance(point)) / startDistance),
    onFinish: onEnd,
  });
}
