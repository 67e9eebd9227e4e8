import { secondsBetween } from '../../../shared/records/time.ts';
import type { Zoom } from '../../../shared/records/zooms.ts';
import type { KeptRanges } from './outputTime.ts';
import { SNAP_SCALE } from './zoomList.ts';

/** The least time in the finished cut between two changes of the picture's size. */
export const MIN_HOLD_SEC = 3;

/** The runs of ranges that play zoomed in. The zoom toggles at every cut that is far enough from the last toggle. */
function closerRuns(kept: KeptRanges): [first: number, last: number][] {
  const runs: [number, number][] = [];
  let closerFrom: number | null = null;
  let lastChange = 0;
  let at = 0;
  for (let next = 1; next < kept.length; next++) {
    const [before, after] = [kept[next - 1]!, kept[next]!];
    at += before[1] - before[0];
    if (Math.min(secondsBetween(lastChange, at), secondsBetween(...after)) < MIN_HOLD_SEC) continue;
    if (closerFrom === null) closerFrom = next;
    else {
      runs.push([closerFrom, next - 1]);
      closerFrom = null;
    }
    lastChange = at;
  }
  if (closerFrom !== null) runs.push([closerFrom, kept.length - 1]);
  return runs;
}

/** Zooms that punch in at one cut and back out at a later one. */
export function snapZooms(kept: KeptRanges, makeId: () => string): Zoom[] {
  const bySource = kept.map((_, i) => i).sort((a, b) => kept[a]![0] - kept[b]![0]);
  const place = new Map(bySource.map((range, i) => [range, i]));
  const sourceNeighbour = (range: number, step: number): number | undefined =>
    bySource[place.get(range)! + step];

  /** A zoom begins with the cut in front of it: the change then falls into what doesn't play. */
  const startOf = (range: number): number => {
    const own = kept[range]![0];
    const before = sourceNeighbour(range, -1);
    return before === undefined ? own : Math.min(own, kept[before]![1]);
  };
  const playsOn = (range: number): boolean =>
    sourceNeighbour(range, 1) === range + 1 && kept[range + 1]![0] >= kept[range]![1];

  return closerRuns(kept).flatMap(([first, last]) => {
    const zooms: Zoom[] = [];
    let from = first;
    for (let range = first; range <= last; range++) {
      if (range < last && playsOn(range)) continue;
      zooms.push({
        id: makeId(),
        start: startOf(from),
        end: kept[range]![1],
        scale: SNAP_SCALE,
        ease: 'snap',
        origin: 'auto',
      });
      from = range + 1;
    }
    return zooms;
  });
}
