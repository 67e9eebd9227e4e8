import type { CutPace, WideFrequency } from '../../../shared/records/multicam.ts';

export interface Pacing {
  shortestShotSec: number;
  /** Who says less than this doesn't get a shot for it. */
  shortestTurnSec: number;
  /** After so much silence the wide shot takes over. */
  silenceSec: number;
  /** The least time from one reaction shot to the next. */
  betweenReactionsSec: number;
  /** So many times as long as usual may a close-up run. */
  longestAngle: number;
}

export const PACING: Record<CutPace, Pacing> = {
  slow: {
    shortestShotSec: 4,
    shortestTurnSec: 2.2,
    silenceSec: 6,
    betweenReactionsSec: 30,
    longestAngle: 1.5,
  },
  normal: {
    shortestShotSec: 2.2,
    shortestTurnSec: 1.2,
    silenceSec: 4,
    betweenReactionsSec: 18,
    longestAngle: 1,
  },
  fast: {
    shortestShotSec: 1.2,
    shortestTurnSec: 0.6,
    silenceSec: 2.5,
    betweenReactionsSec: 10,
    longestAngle: 0.6,
  },
};

/** How long one close-up may run at a normal pace before the wide shot gives a breather. */
export const LONGEST_ANGLE_SEC: Record<WideFrequency, number> = {
  off: Number.POSITIVE_INFINITY,
  rare: 45,
  normal: 24,
  often: 11,
};

/** A cut comes this much before the first word, so that the eye has arrived when it is said. */
export const LEAD_SEC = 0.25;
