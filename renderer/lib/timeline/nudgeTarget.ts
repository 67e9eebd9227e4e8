import { clamp } from '../../../shared/general/clamp.ts';

const NUDGE_STEP_SEC = 1;
/** With Shift. */
const NUDGE_BIG_STEP_SEC = 5;

/** Where one press of an arrow key leads. */
export const nudgeTarget = (
  currentSec: number,
  durationSec: number,
  direction: -1 | 1,
  big: boolean,
): number => clamp(currentSec + direction * (big ? NUDGE_BIG_STEP_SEC : NUDGE_STEP_SEC), 0, durationSec);
