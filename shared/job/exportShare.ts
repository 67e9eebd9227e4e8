/** The progress at which an export's first pass is over: what follows draws the layers and makes the video. */
export const PLANNED_PCT = 0.88;

/** About so much of an export's time is over by then. */
const PLANNED_SHARE = 0.15;

/**
 * How much of an export's time is over at the progress that its events tell. Shown as told, the bar would stand at
 * 88 % after seconds, and an export of ten minutes would promise "under a minute left" throughout.
 */
export const exportShare = (pct: number): number =>
  pct <= PLANNED_PCT
    ? (pct / PLANNED_PCT) * PLANNED_SHARE
    : 1 - ((1 - pct) / (1 - PLANNED_PCT)) * (1 - PLANNED_SHARE);
