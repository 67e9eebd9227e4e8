import { roundMs, type Span, secondsBetween } from '../records/time.ts';
import type { TranscriptWord, WordEdits } from '../records/words.ts';
import type { AutoHole } from './autoSpans.ts';
import type { CutHole, EdgeRange } from './cutHoles.ts';
import { overrideKey } from './wordKeys.ts';
import { placesOf, wordTimes } from './wordPlaces.ts';

/** The shortest hole after dragging. */
const MIN_HOLE = 0.02;
/** How close a dragged edge may come to the middle of a word. */
const EDGE_EPS = 0.001;

export const startEdgeKey = (before: TranscriptWord): string => `after:${overrideKey(before)}`;
export const endEdgeKey = (after: TranscriptWord): string => `before:${overrideKey(after)}`;

export const clampInto = (sec: number, [low, high]: EdgeRange): number => Math.min(high, Math.max(low, sec));

const range = (low: number, high: number): EdgeRange | null => (low > high ? null : [low, high]);

/**
 * Finds the words around automatic holes, and how far the user may drag and did drag their edges. `roomFrom` and
 * `roomTo` are where the neighbouring holes stand: around very short words an edge could be dragged into one.
 */
export function holeEdges(
  words: readonly TranscriptWord[],
  cutPlaces: Int32Array,
  stored: WordEdits['cutEdges'],
) {
  const { starts, ends } = wordTimes(words);
  const middle = (i: number): number => (starts[i]! + ends[i]!) / 2;
  const isCut = new Uint8Array(words.length);
  for (const i of cutPlaces) isCut[i] = 1;
  // Few words have a dragged edge, so the key is built only for those.
  const hasEdge = new Set(
    Object.keys(stored ?? {}).flatMap((key) => placesOf(words, key.slice(key.indexOf(':') + 1))),
  );

  return ({ span: auto, near }: AutoHole, roomFrom: number, roomTo: number): CutHole => {
    // The hole's first word is at most a step or two from `near`, so no search of the transcript is needed.
    let next = near;
    while (next > 0 && middle(next - 1) >= auto.start) next--;
    while (next < words.length && middle(next) < auto.start) next++;
    let previous = next - 1;
    while (previous >= 0 && isCut[previous]) previous--;
    let firstCut = -1;
    let lastCut = -1;
    for (; next < words.length && middle(next) <= auto.end + 1e-9; next++) {
      if (!isCut[next]) continue;
      if (firstCut < 0) firstCut = next;
      lastCut = next;
    }
    while (next < words.length && isCut[next]) next++;

    const before = previous >= 0 ? words[previous]! : null;
    const after = next < words.length ? words[next]! : null;
    const startRange =
      before &&
      range(
        Math.max(roomFrom, middle(previous) + EDGE_EPS),
        firstCut < 0 ? auto.end - MIN_HOLE : middle(firstCut) - EDGE_EPS,
      );
    const endRange =
      after &&
      range(
        lastCut < 0 ? auto.start + MIN_HOLE : middle(lastCut) + EDGE_EPS,
        Math.min(roomTo, middle(next) - EDGE_EPS),
      );

    const storedStart = startRange && hasEdge.has(previous) ? stored?.[startEdgeKey(before!)] : null;
    const storedEnd = endRange && hasEdge.has(next) ? stored?.[endEdgeKey(after!)] : null;
    let start = storedStart == null ? auto.start : clampInto(storedStart, startRange!);
    let end = storedEnd == null ? auto.end : clampInto(storedEnd, endRange!);
    if (secondsBetween(start, end) < MIN_HOLE) {
      start = auto.start;
      end = auto.end;
    }
    return {
      start: roundMs(start),
      end: roundMs(end),
      auto,
      before,
      after,
      startRange,
      endRange,
      manualStart: storedStart != null,
      manualEnd: storedEnd != null,
    };
  };
}

const sameSpan = (a: Span, b: Span): boolean => a.start === b.start && a.end === b.end;
const sameRange = (a: EdgeRange | null, b: EdgeRange | null): boolean =>
  a === b || (!!a && !!b && a[0] === b[0] && a[1] === b[1]);

export const sameHole = (a: CutHole, b: CutHole): boolean =>
  sameSpan(a, b) &&
  sameSpan(a.auto, b.auto) &&
  a.before === b.before &&
  a.after === b.after &&
  a.manualStart === b.manualStart &&
  a.manualEnd === b.manualEnd &&
  sameRange(a.startRange, b.startRange) &&
  sameRange(a.endRange, b.endRange);
