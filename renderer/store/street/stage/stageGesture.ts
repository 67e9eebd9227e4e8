/*
 * Turns a drag or resize on the stage into writes to the interview store. beginStageGesture
 * selects the element and arms a guard with the history as it stood; the first visible change
 * opens the stage edit, later ones write into it, and end closes it. Positions and sizes are
 * clamped on the way, so that callers can pass raw pointer values.
 */
import { RENDER_H, RENDER_W } from '../../../../shared/looks/lookKeys.ts';
import {
  type BoxSize,
  clampBoxPos,
  clampPos,
  clampScale,
  titleScaleCap,
} from '../../../../shared/looks/placement.ts';
import type { Position } from '../../../../shared/records/looks.ts';
import { armGesture, endGesture, stepOnce } from '../../../lib/stage/gestureGuard.ts';
import { UNDO_LABEL } from '../../../lib/undo/undoLabels.ts';
import { notePush } from '../../../lib/undo/undoRouter.ts';
import { STREET_STAGE_DOMAIN, type StreetStageEl, useStreetInterview } from '../useStreetInterview.ts';

/** An element's box at a scale, in fractions of the frame; null while it can't be measured. */
export type DrawnSize = ((scale: number) => BoxSize) | null;

interface StageGesture {
  move(position: Position): void;
  scale(percent: number): void;
  end(): void;
}

const ELEMENTS = {
  title: {
    pos: 'titlePos',
    scale: 'titleScale',
    setPos: 'setTitlePos',
    setScale: 'setTitleScale',
    moved: UNDO_LABEL.streetTitle,
    resized: UNDO_LABEL.streetTitleSize,
  },
  image: {
    pos: 'imagePos',
    scale: 'imageScale',
    setPos: 'setImagePos',
    setScale: 'setImageScale',
    moved: UNDO_LABEL.streetPicture,
    resized: UNDO_LABEL.streetPictureSize,
  },
} as const;

/** Less than half a pixel of the export on both axes. */
const isUnseen = (dx: number, dy: number): boolean =>
  Math.abs(dx) < 0.5 / RENDER_W && Math.abs(dy) < 0.5 / RENDER_H;
const same = (a: Position, b: Position): boolean => isUnseen(a.cx - b.cx, a.cy - b.cy);

/** One drag or resize of the question's title or picture: at most one undo step, and the box stays inside the frame. */
export function beginStageGesture(el: StreetStageEl, drawn: DrawnSize): StageGesture {
  const setup = useStreetInterview.getState();
  const keys = ELEMENTS[el];
  const guard = armGesture(setup.stageHistory);
  // Only the title has a cap from its measured width; the picture is left to clampScale.
  const cap = el === 'title' && drawn ? titleScaleCap(1, drawn(1)) : Number.POSITIVE_INFINITY;
  setup.selectStageEl(el);

  // Read from the store on each call, as the options in setup are those from the start of the
  // gesture.
  const stored = () => {
    const { options } = useStreetInterview.getState();
    return { position: options[keys.pos], scale: options[keys.scale] };
  };
  // A stored title scale may lie above the cap, so the box is measured at the capped one. Without
  // a measure only the centre can be clamped.
  const shown = (position: Position, scale: number): Position =>
    drawn ? clampBoxPos(position, drawn(Math.min(scale, cap))) : clampPos(position);
  const begin = (label: string): void => stepOnce(guard, () => setup.beginStageEdit(label, true));

  return {
    move(wanted) {
      const { position, scale } = stored();
      const next = shown(wanted, scale);
      // Compared with where the box is shown, not with the raw stored position: pushing on against
      // an edge makes no step.
      if (same(next, shown(position, scale))) return;
      begin(keys.moved);
      setup[keys.setPos](next);
    },
    scale(percent) {
      const { position, scale } = stored();
      // A percentage of the original size, not of the present one: 150 gives 1.5 before the
      // limits.
      const next = clampScale(Math.min(percent / 100, cap));
      const [from, to] = [drawn?.(scale), drawn?.(next)];
      if (next === scale || (from && to && isUnseen(to.w - from.w, to.h - from.h))) return;
      begin(keys.resized);
      setup[keys.setScale](next);
      // Growing can push an edge out of the frame. A box 0.5 wide at cx 0.25 becomes 0.7 wide at
      // scale 1.4, and its centre has to move to 0.35.
      const inside = shown(position, next);
      if (!same(inside, position)) setup[keys.setPos](inside);
    },
    end: () =>
      endGesture(guard, (before) => {
        // The undo router is told only when the edit stays; a drag that came back to its start is
        // dropped here.
        if (!setup.cancelStageEdit(before!)) notePush('street', STREET_STAGE_DOMAIN);
      }),
  };
}
