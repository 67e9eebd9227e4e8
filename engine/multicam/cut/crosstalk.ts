import type { Span } from '../../../shared/records/time.ts';
import {
  type CameraLevels,
  directionOf,
  directionsApart,
  LEAST_APART_DB,
  LEVEL_SEC,
} from '../speakers/cameraLevels.ts';
import type { PartEvidence } from '../speakers/castCameras.ts';

/** Two talkers at once take the lead from each other with every few syllables; a plain change of turn does so once. */
const LEAST_CHANGES = 5;
const LONGEST_BETWEEN_SEC = 0.7;
const LEAST_SEC = 1.2;
/** Of the part's loudest tenth: quieter moments are room and echo, which come from everywhere. */
const LOUD_SHARE = 0.1;

/** Where people talk at once. A transcript of one sound track can't tell; the cameras' levels can. */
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
  const loud = LOUD_SHARE * (sorted[Math.floor(sorted.length * 0.9)] ?? 0);

  const runs: (Span & { changes: number })[] = [];
  let leading = -1;
  for (let step = 0; step < powers.length; step++) {
    if (!(powers[step]! > loud)) continue;
    const sec = (first + step) * LEVEL_SEC;
    const direction = directionOf(levels, { start: sec, end: sec + LEVEL_SEC });
    const apart = seats.map((seat) => directionsApart(direction, seat));
    const seat = apart.findIndex((own, index) => apart.every((other, i) => i === index || own * 2 < other));
    if (seat < 0 || seat === leading) continue;
    leading = seat;
    const run = runs.at(-1);
    if (run && sec - run.end <= LONGEST_BETWEEN_SEC)
      Object.assign(run, { end: sec, changes: run.changes + 1 });
    else runs.push({ start: sec, end: sec, changes: 1 });
  }
  return runs
    .filter((run) => run.changes >= LEAST_CHANGES && run.end - run.start >= LEAST_SEC)
    .map((run) => ({ start: run.start, end: run.end }));
}
