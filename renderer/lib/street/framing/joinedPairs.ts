/*
 * Merges time pairs in one pass over a sorted copy, pushing new pairs so that the input stays
 * unchanged.
 */
import type { TimePair } from '../../../../shared/records/people.ts';

/** Sorted, and joined where they touch or overlap. */
export function joinedPairs(spans: readonly TimePair[]): TimePair[] {
  const joined: TimePair[] = [];
  for (const [start, end] of spans.toSorted(([a], [b]) => a - b)) {
    const last = joined.at(-1);
    // The max keeps [0, 5] whole when [1, 2] follows.
    if (last && start <= last[1]) last[1] = Math.max(last[1], end);
    else joined.push([start, end]);
  }
  return joined;
}
