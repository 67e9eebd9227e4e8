import { firstWhere } from '../../../../shared/cuts/firstWhere.ts';
import { memoizeWeak } from '../../../../shared/general/memoizeWeak.ts';
import type { Shot } from '../../../../shared/records/multicam.ts';
import type { Span } from '../../../../shared/records/time.ts';

/** Shot boundaries closer than this are the same boundary. */
export const EPS = 1e-6;

export interface CameraSwitch {
  at: number;
  camera: number;
}

/** One hand-made change, laid over the automatic shots; master seconds. A later span wins where two overlap. */
export interface OverrideSpan extends Span {
  id: string;
  switches: readonly CameraSwitch[];
}

type Shots = readonly Shot[];

/** The index of the first shot that ends after the time. */
const indexAt = (shots: Shots, masterSec: number): number =>
  firstWhere(shots, (shot) => shot.end > masterSec);

/** The shot at a time; past the end, the last one. */
export const shotAt = (shots: Shots, masterSec: number): Shot | undefined =>
  shots[indexAt(shots, masterSec)] ?? shots.at(-1);

/** The shots that touch a stretch. */
export const shotsWithin = (shots: Shots, from: number, to: number): Shots =>
  shots.slice(
    firstWhere(shots, (shot) => shot.end >= from),
    firstWhere(shots, (shot) => shot.start > to),
  );

function splitAt(shots: Shots, masterSec: number): Shots {
  const index = indexAt(shots, masterSec);
  const shot = shots[index];
  if (!shot || shot.start >= masterSec) return shots;
  return shots.toSpliced(index, 1, { ...shot, end: masterSec }, { ...shot, start: masterSec });
}

/** Joins touching shots of one camera; the joined shot keeps the first one's reason. */
function coalesce(shots: Shots): Shot[] {
  const joined: Shot[] = [];
  for (const shot of shots) {
    const last = joined.at(-1);
    if (last?.camera === shot.camera && Math.abs(shot.start - last.end) <= EPS)
      joined[joined.length - 1] = { ...last, end: shot.end };
    else joined.push(shot);
  }
  return joined;
}

const autoCutsBetween = (auto: Shots, from: number, till: number): number[] =>
  shotsWithin(auto, from, till)
    .map((shot) => shot.start)
    .filter((start) => start > from + EPS && start < till - EPS);

const autoShotEnd = (auto: Shots, masterSec: number): number =>
  auto[indexAt(auto, masterSec)]?.end ?? Number.POSITIVE_INFINITY;

/** What a span's switches show over an automatic cut, in order of time. */
export function heldStretches(auto: Shots, span: OverrideSpan): (Span & { camera: number })[] {
  const switches = span.switches
    .filter(({ at }) => at >= span.start && at < span.end)
    .toSorted((a, b) => a.at - b.at);
  return switches
    .map(({ at, camera }, index) => ({
      start: at,
      // A switch holds only until the next automatic cut.
      end: Math.min(switches[index + 1]?.at ?? span.end, autoShotEnd(auto, at)),
      camera,
    }))
    .filter(({ start, end }) => end > start);
}

function layOver(auto: Shots, spans: readonly OverrideSpan[]): Shots {
  let shots = auto;
  for (const span of spans) {
    for (const { start, end: till, camera } of heldStretches(auto, span)) {
      const split = splitAt(splitAt(shots, start), till);
      const [first, end] = [start, till].map((sec) => firstWhere(split, (shot) => shot.start >= sec)) as [
        number,
        number,
      ];
      const switched = split.slice(first, end).map((shot) => ({ ...shot, camera, reason: 'manual' }));
      shots = split.toSpliced(first, end - first, ...switched);
    }
  }
  return coalesce(shots);
}

const layOverOnce = memoizeWeak((auto: Shots) =>
  memoizeWeak((spans: readonly OverrideSpan[]) => layOver(auto, spans)),
);

/** The automatic shots with the user's changes; the same list for the same two lists. */
export const applyOverrides = (auto: Shots, spans: readonly OverrideSpan[]): Shots =>
  layOverOnce(auto)(spans);

/** A span that keeps one camera on air throughout: it needs a switch at every automatic cut inside it. */
export const holdCamera = (auto: Shots, id: string, { start, end }: Span, camera: number): OverrideSpan => ({
  id,
  start,
  end,
  switches: [start, ...autoCutsBetween(auto, start, end)].map((at) => ({ at, camera })),
});

/** The span that gives the whole shot at a time to another camera. */
export function swapSegment(
  auto: Shots,
  spans: readonly OverrideSpan[],
  masterSec: number,
  camera: number,
  id: string,
): { span: OverrideSpan } | { refused: 'no-shot' | 'same-camera' } {
  const applied = applyOverrides(auto, spans);
  const shot = applied[indexAt(applied, masterSec)];
  if (!shot || masterSec < applied[0]!.start) return { refused: 'no-shot' };
  return shot.camera === camera ? { refused: 'same-camera' } : { span: holdCamera(auto, id, shot, camera) };
}
