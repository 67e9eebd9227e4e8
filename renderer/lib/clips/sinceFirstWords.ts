export interface FirstWords {
  at: number;
  /** How far the search was then. */
  pct: number;
}

/**
 * How far a search has come since it heard the first words, to tell the time left from. Until then its progress stands
 * still while the listeners start, which would count as slowness: a search of one minute seemed to take four.
 */
export const sinceFirstWords = (pct: number, first: FirstWords | null) =>
  first ? { pct: (pct - first.pct) / (1 - first.pct), startedAt: first.at } : { pct: 0 };
