import { median } from '../../../shared/framing/median.ts';
import { clamp } from '../../../shared/general/clamp.ts';
import type { FileClock } from '../placement.ts';
import { correlate } from './correlate.ts';
import { ENVELOPE_RATE, type Envelope } from './envelope.ts';
import { type HeardFile, SYNC_RATE } from './listen.ts';
import { roughOffsets } from './roughOffsets.ts';

/** The second file's clock in seconds of the first, and how sure that is: from 0.5 to 1. */
export interface SoundMatch extends FileClock {
  confidence: number;
}

const MOST_WINDOWS = 40;
const WINDOW_SEC = { least: 1, most: 3 };
/** How far from the rough offset a window looks; with the longest window this just fits the transform. */
const REACH_SEC = 0.5;
const TRANSFORM_SIZE = 32_768;
const VOICE_BAND = { low: 150 / SYNC_RATE, high: 3600 / SYNC_RATE };
/** How far a peak must stand out, in standard deviations: the highest of pure chance reaches about 4. */
const LEAST_PEAK = 5.5;
/** A first look at so many windows spares the others when nothing stands out, or when nearly all agree. */
const FIRST_LOOK = 10;
const PLAIN_MATCH = 8;
/** Windows of one talker agree this closely. */
const ON_LINE_SEC = 0.001;
/** Sound takes 3 ms a metre, so talkers in other seats agree only this closely. */
const NEAR_LINE_SEC = 0.012;
const MOST_DRIFT = 300e-6;
/** Over a shorter time a talker who leans back would pass for drift. */
const LEAST_DRIFT_SEC = 20;

/** At second `at` of the first file, the second one's clock is `offset` ahead. */
interface Point {
  at: number;
  offset: number;
}

interface Line {
  offsetAtZero: number;
  drift: number;
}

/** One window in each equal slot of the stretch, where it is loudest; in an order that soon covers the whole. */
function windowStarts(envelope: Envelope, from: number, to: number, windowSec: number): number[] {
  const count = Math.min(MOST_WINDOWS, Math.floor((to - from) / windowSec + 1e-6));
  const slotSec = (to - from) / count;
  const starts = Array.from({ length: count }, (_, slot) => {
    let [loudest, best] = [-1, 0];
    for (let shift = 0; shift <= Math.max(0, slotSec - windowSec); shift += windowSec / 2) {
      const start = from + slot * slotSec + shift;
      const levels = envelope.subarray(start * ENVELOPE_RATE, (start + windowSec) * ENVELOPE_RATE);
      const sum = levels.reduce((total, level) => total + level, 0);
      if (sum > loudest) [loudest, best] = [sum, start];
    }
    return best;
  });
  return [0, 2, 1, 3].flatMap((round) => starts.filter((_, slot) => slot % 4 === round));
}

function measureWindow(
  a: HeardFile,
  b: HeardFile,
  startSec: number,
  windowSec: number,
  rough: number,
): Point | null {
  const [from, count, reach] = [startSec, windowSec, REACH_SEC].map((sec) => Math.round(sec * SYNC_RATE)) as [
    number,
    number,
    number,
  ];
  const earliest = Math.round(rough * SYNC_RATE) - reach;
  const sums = correlate(
    a.read(from, count),
    b.read(from + earliest, count + 2 * reach),
    TRANSFORM_SIZE,
    VOICE_BAND,
  );
  let [peak, squares] = [1, 0];
  for (let lag = 1; lag < 2 * reach; lag++) {
    squares += sums[lag]! ** 2;
    // A microphone may be wired the other way round.
    if (Math.abs(sums[lag]!) > Math.abs(sums[peak]!)) peak = lag;
  }
  const [before, top, after] = [sums[peak - 1]!, sums[peak]!, sums[peak + 1]!];
  // The windows' own edges match where they meet, whatever is in them.
  const isAtEdge = Math.min(peak, 2 * reach - peak) < 16;
  if (isAtEdge || Math.abs(top) <= LEAST_PEAK * Math.sqrt(squares / (2 * reach))) return null;
  const between = (before - after) / (2 * (before - 2 * top + after));
  return { at: startSec + windowSec / 2, offset: (earliest + peak + between) / SYNC_RATE };
}

const within = (points: readonly Point[], { offsetAtZero, drift }: Line, sec: number): Point[] =>
  points.filter(({ at, offset }) => Math.abs(offset - offsetAtZero - drift * at) <= sec);

/** The line that most points lie on, refined by the medians of those points. */
function bestLine(points: readonly Point[]): Line {
  const drifts = (from: Point, among: readonly Point[]): number[] =>
    among
      .filter(({ at }) => at - from.at >= LEAST_DRIFT_SEC)
      .map(({ at, offset }) => (offset - from.offset) / (at - from.at))
      .filter((drift) => Math.abs(drift) <= MOST_DRIFT);
  const onLine = points
    .flatMap((point) =>
      [0, ...drifts(point, points)].map((drift) =>
        within(points, { offsetAtZero: point.offset - drift * point.at, drift }, ON_LINE_SEC),
      ),
    )
    .reduce((most, found) => (found.length > most.length ? found : most), []);
  const drift = median(onLine.flatMap((point) => drifts(point, onLine)));
  return { offsetAtZero: median(onLine.map(({ at, offset }) => offset - drift * at)), drift };
}

function matchNear(a: HeardFile, b: HeardFile, rough: number): SoundMatch | null {
  const from = Math.max(0, -rough);
  const to = Math.min(a.envelope.length / ENVELOPE_RATE, b.envelope.length / ENVELOPE_RATE - rough);
  const windowSec = clamp((to - from) / 8, WINDOW_SEC.least, WINDOW_SEC.most);
  const starts = windowStarts(a.envelope, from, to, windowSec);
  const measure = (some: readonly number[]): Point[] =>
    some.flatMap((start) => measureWindow(a, b, start, windowSec, rough) ?? []);
  const first = measure(starts.slice(0, FIRST_LOOK));
  if (first.length === 0) return null;
  const isPlain = within(first, bestLine(first), ON_LINE_SEC).length >= PLAIN_MATCH;
  const points = isPlain ? first : [...first, ...measure(starts.slice(FIRST_LOOK))];
  const tried = isPlain ? Math.min(FIRST_LOOK, starts.length) : starts.length;
  const line = bestLine(points);
  const agreeing = within(points, line, NEAR_LINE_SEC).length;
  if (agreeing < Math.max(3, tried / 4)) return null;
  return { atZero: line.offsetAtZero, rate: 1 + line.drift, confidence: 0.5 + agreeing / tried / 2 };
}

/**
 * Puts two recordings in step; null when their sound doesn't show them to be of the same moment.
 * 1. Their loudness over time gives a few rough offsets.
 * 2. Short windows across the overlap each measure the offset to a fraction of a sample.
 * 3. The line that enough of them lie on gives offset and drift.
 */
export function matchSound(a: HeardFile, b: HeardFile): SoundMatch | null {
  for (const rough of roughOffsets(a.envelope, b.envelope)) {
    const match = matchNear(a, b, rough);
    if (match) return match;
  }
  return null;
}
