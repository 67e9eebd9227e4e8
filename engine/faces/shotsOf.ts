import type { Span } from '../../shared/records/time.ts';

/** Stretches that get one crop, from the first one's start to the last one's end. */
export interface Shot extends Span {
  /** The moments to look for faces in, all of them in what plays. */
  looks: number[];
}

/** Often enough to forgive a blink or a turned head. A crop also holds this long: else it could jump at every cut. */
const LOOK_EVERY_SEC = 3;
const MOST_LOOKS = 90;
/** After a longer cut the people may stand anywhere. */
const LONGEST_CUT_SEC = 10;

const playingSec = (stretches: readonly Span[]): number =>
  stretches.reduce((sum, { start, end }) => sum + end - start, 0);

/** The source's second that is shown after so many seconds of playing. */
function shownAfter(stretches: readonly Span[], playedSec: number): number {
  let left = playedSec;
  for (const { start, end } of stretches) {
    if (left < end - start) return start + left;
    left -= end - start;
  }
  return stretches.at(-1)!.end;
}

/** The stretches that play, in the source's order, gathered into shots. */
export function shotsOf(stretches: readonly Span[]): Shot[] {
  const everySec = Math.max(LOOK_EVERY_SEC, playingSec(stretches) / MOST_LOOKS);
  const groups: Span[][] = [];
  for (const stretch of stretches) {
    const last = groups.at(-1);
    const goesOn = last && stretch.start - last.at(-1)!.end <= LONGEST_CUT_SEC && playingSec(last) < everySec;
    if (goesOn) last.push(stretch);
    else groups.push([stretch]);
  }
  return groups.map((group) => {
    const length = playingSec(group);
    const count = Math.max(1, Math.round(length / everySec));
    const looks = Array.from({ length: count }, (_, i) => shownAfter(group, (length * (i + 0.5)) / count));
    return { start: group[0]!.start, end: group.at(-1)!.end, looks };
  });
}
