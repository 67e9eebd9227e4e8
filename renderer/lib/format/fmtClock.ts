import { fmtDuration } from './fmtDuration.ts';

/** Times are kept to the millisecond, and a seek lands a hair before them. */
const ROUNDING_SEC = 0.001;

/**
 * A place on a timeline, or the length of one, as players tell it: a second counts once it is over. Rounded, the timeline
 * would be a second ahead of the player for half of the time.
 */
export const fmtClock = (sec: number): string => fmtDuration(Math.floor(sec + ROUNDING_SEC));
