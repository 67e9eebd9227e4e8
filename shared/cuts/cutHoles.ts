import { roundMs, type Span } from '../records/time.ts';
import type { TranscriptWord, WordEdits } from '../records/words.ts';
import { autoSpans } from './autoSpans.ts';
import { firstWhere } from './firstWhere.ts';
import { transcriptIndex } from './transcriptIndex.ts';
import { weakly } from './weakly.ts';
import { keySet } from './wordEdits.ts';
import { overrideKey } from './wordKeys.ts';

export { type KeptSegment, keptDuration, mergeSpans, subtractSpans } from './spans.ts';

/** The shortest hole after dragging. */
export const MIN_HOLE = 0.02;
/** How close a dragged edge may come to the middle of a word. */
export const EDGE_EPS = 0.001;

export type EdgeRange = readonly [low: number, high: number];

/** A stretch of source time that doesn't play. */
export interface CutHole extends Span {
  /** The hole before its edges were dragged; it tells the same hole from one computation to the next. */
  auto: Readonly<Span>;
  /** The nearest words around it that aren't cut. */
  before: TranscriptWord | null;
  after: TranscriptWord | null;
  /** Where the edges may be dragged to; null: not at all. */
  startRange: EdgeRange | null;
  endRange: EdgeRange | null;
  /** A dragged edge is stored. */
  manualStart: boolean;
  manualEnd: boolean;
}

type Words = readonly TranscriptWord[];

export const NO_HOLES: readonly CutHole[] = Object.freeze([]);

export const startEdgeKey = (before: TranscriptWord): string => `after:${overrideKey(before)}`;
export const endEdgeKey = (after: TranscriptWord): string => `before:${overrideKey(after)}`;

const middle = (word: TranscriptWord): number => (word.start + word.end) / 2;

const range = (low: number, high: number): EdgeRange | null => (low > high ? null : [low, high]);

export const clampInto = (sec: number, [low, high]: EdgeRange): number => Math.min(high, Math.max(low, sec));

const remembered = (fillerWords: boolean) =>
  weakly((words: Words) =>
    weakly((edits: WordEdits) => {
      const holes = autoSpans(words, edits, fillerWords).map((auto, i, all) =>
        hole(words, edits, auto, {
          start: all[i - 1]?.end ?? Number.NEGATIVE_INFINITY,
          end: all[i + 1]?.start ?? Number.POSITIVE_INFINITY,
        }),
      );
      return { holes, spans: holes.map(({ start, end }): Span => ({ start, end })) };
    }),
  );

// Players and tracks ask for the holes every frame.
const plain = remembered(false);
const paired = remembered(true);

/** The holes that cut words and silences leave, in order, with the edges the user dragged. */
export const cutHoles = (words: Words, edits: WordEdits, fillerWords = false): readonly CutHole[] =>
  nothingCut(edits) ? NO_HOLES : (fillerWords ? paired : plain)(words)(edits).holes;

/** The source time that doesn't play: the one definition for players, timelines and exports. */
export const cutSpans = (words: Words, edits: WordEdits, fillerWords = false): readonly Span[] =>
  nothingCut(edits) ? NO_HOLES : (fillerWords ? paired : plain)(words)(edits).spans;

const nothingCut = (edits: WordEdits): boolean => edits.cut.length === 0 && !edits.cutGaps?.length;

/** `room` is what the neighbouring holes leave: around very short words a dragged edge could run into one. */
function hole(words: Words, edits: WordEdits, auto: Span, room: Span): CutHole {
  const { keys } = transcriptIndex(words);
  const cut = keySet(edits.cut);
  const isCutAt = (i: number): boolean => i >= 0 && i < keys.length && cut.has(keys[i]!);

  const from = firstWhere(words, (word) => middle(word) >= auto.start);
  let previous = from - 1;
  while (isCutAt(previous)) previous--;
  let next = from;
  let firstCut: TranscriptWord | undefined;
  let lastCut: TranscriptWord | undefined;
  for (; next < words.length && middle(words[next]!) <= auto.end + 1e-9; next++) {
    if (!isCutAt(next)) continue;
    firstCut ??= words[next];
    lastCut = words[next];
  }
  while (isCutAt(next)) next++;

  const before = words[previous] ?? null;
  const after = words[next] ?? null;
  const startRange =
    before &&
    range(
      Math.max(room.start, middle(before) + EDGE_EPS),
      firstCut ? middle(firstCut) - EDGE_EPS : auto.end - MIN_HOLE,
    );
  const endRange =
    after &&
    range(
      lastCut ? middle(lastCut) + EDGE_EPS : auto.start + MIN_HOLE,
      Math.min(room.end, middle(after) - EDGE_EPS),
    );
  const storedStart = before && startRange && edits.cutEdges?.[startEdgeKey(before)];
  const storedEnd = after && endRange && edits.cutEdges?.[endEdgeKey(after)];

  let start = storedStart == null ? auto.start : clampInto(storedStart, startRange!);
  let end = storedEnd == null ? auto.end : clampInto(storedEnd, endRange!);
  if (end - start < MIN_HOLE) {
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
}
