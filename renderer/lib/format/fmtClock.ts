import { fmtDuration } from './fmtDuration.ts';

/** Times are kept to the millisecond, and a seek lands a hair before them. */
const ROUNDING_SEC = 0.001;

/**
 * The playhead's second, as players tell it: it counts once it is over. Rounded like a length, the clock would be a
 * second ahead of the player for half of the time.
 */
export const fmtClock = (sec: number): string => fmtDuration(Math.floor(sec + ROUNDING_SEC));
