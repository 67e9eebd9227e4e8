import { mergeSpans } from '../../../shared/cuts/spans.ts';
import type { Span } from '../../../shared/records/time.ts';
import {
  awayFrom,
  type CameraLevels,
  directionOf,
  directionsApart,
  LEAST_APART_DB,
  LEVEL_SEC,
  tellsSeats,
} from '../speakers/cameraLevels.ts';
import type { PartEvidence } from '../speakers/castCameras.ts';

const WINDOW_STEPS = Math.round(1.5 / LEVEL_SEC);
/** Of the part's loudest tenth: quieter moments are room and echo, which come from everywhere. */
const LOUD_SHARE = 0.03;
/** Of the part's quietest tenth: in a pause each camera hears its own hiss and hum, which seem to come from between seats. */
const ABOVE_QUIET = 4;
/** A moment is mixed when the second nearest seat is less than this many times as far as the nearest. */
const MIXED_WITHIN = 2.3;
/** So much of a window must be mixed; in a room with much echo, some times what is usual there. */
const LEAST_MIXED = { share: 0.3, timesUsual: 3 };

/** Where people talk at once. A transcript of one sound track can't tell, but the sound then comes from between seats. */
export function findCrosstalk({ start, end, speakers }: PartEvidence, levels: CameraLevels): Span[] {
  const seats = speakers
    .toSorted((a, b) => b.saidSec - a.saidSec)
    .map(({ direction }) => direction)
    .filter((seat, index, all) =>
      all.slice(0, index).every((other) => directionsApart(seat, other) >= LEAST_APART_DB),
    );
  if (seats.length < 2) return [];
  const first = Math.round(start / LEVEL_SEC);
  const powers = levels[0]!.subarray(first, end / LEVEL_SEC);
  const sorted = powers.filter((power) => power > 0).sort();
  const [quietest, loudest] = [0.1, 0.9].map((share) => sorted[Math.floor(sorted.length * share)] ?? 0);
  const loud = Math.max(LOUD_SHARE * loudest!, ABOVE_QUIET * quietest!);

  const mixed: number[] = [];
  let loudSteps = 0;
  for (let step = 0; step < powers.length; step++) {
    if (!(powers[step]! > loud)) continue;
    loudSteps++;
    const sec = (first + step) * LEVEL_SEC;
    const direction = directionOf(levels, { start: sec, end: sec + LEVEL_SEC });
    const away = awayFrom(direction, seats);
    if (tellsSeats(away) && away[1]! < MIXED_WITHIN * away[0]!) mixed.push(first + step);
  }
  const share = Math.max(LEAST_MIXED.share, (LEAST_MIXED.timesUsual * mixed.length) / loudSteps);
  const least = Math.ceil(WINDOW_STEPS * share);
  const windows = mixed.flatMap((step, index) => {
    const last = mixed[index + least - 1] ?? Number.POSITIVE_INFINITY;
    return last - step < WINDOW_STEPS ? [{ start: step * LEVEL_SEC, end: (last + 1) * LEVEL_SEC }] : [];
  });
  return mergeSpans(windows).map(([from, to]) => ({ start: from, end: to }));
}
