/*
 * Turns dragging, resetting or reverting a hole into new edits. A dragged edge is stored under the
 * uncut word beside the hole, so the functions take the words and ranges that cutHoles worked out.
 * The edits passed in aren't changed, and the same object comes back when nothing would differ.
 */
import { roundMs, type Span } from '../records/time.ts';
import type { GapKey, TranscriptWord, WordEdits, WordKey } from '../records/words.ts';
import { type CutHole, cutHoles } from './cutHoles.ts';
import { clampInto, endEdgeKey, startEdgeKey } from './holeEdges.ts';
import { without } from './wordEdits.ts';
import { overrideKey } from './wordKeys.ts';
import { cutGapPlaces, cutWordPlaces } from './wordPlaces.ts';

/** Stores a dragged edge of a hole, as far as its range allows. */
export function setCutEdge(edits: WordEdits, hole: CutHole, which: 'start' | 'end', sec: number): WordEdits {
  const [range, word, keyOf] =
    which === 'start'
      ? [hole.startRange, hole.before, startEdgeKey]
      : [hole.endRange, hole.after, endEdgeKey];
  // Without an uncut word on that side, or without room between the limits, the edge can't move.
  if (!range || !word) return edits;
  const key = keyOf(word);
  const edge = roundMs(clampInto(sec, range));
  return edits.cutEdges?.[key] === edge ? edits : { ...edits, cutEdges: { ...edits.cutEdges, [key]: edge } };
}

/** Forgets the dragged edges of a hole. */
export function resetCutEdges(edits: WordEdits, { before, after }: CutHole): WordEdits {
  // At either end of the transcript one neighbour is null, and only the other key goes.
  const gone = [before && startEdgeKey(before), after && endEdgeKey(after)];
  const all = Object.entries(edits.cutEdges ?? {});
  const kept = all.filter(([key]) => !gone.includes(key));
  return kept.length === all.length ? edits : { ...edits, cutEdges: Object.fromEntries(kept) };
}

/** Brings back every cut word and silence under a stretch of source time. */
export function restoreSpan(
  edits: WordEdits,
  words: readonly TranscriptWord[],
  span: Span,
  fillerWords = false,
): WordEdits {
  // The tolerance leaves out words that merely touch the span: one that ends at 1.4 isn't hit by a
  // span from 1.4.
  const hits = (start: number, end: number) => start < span.end - 1e-6 && end > span.start + 1e-6;
  const back = new Set<WordKey>(
    Array.from(cutWordPlaces(words, edits), (i) => words[i]!)
      .filter((word) => hits(word.start, word.end))
      .map(overrideKey),
  );
  const gapsBack = new Set<GapKey>(
    cutGapPlaces(words, edits, fillerWords)
      .filter(({ left, right }) => hits(words[left]!.end, words[right]!.start))
      .map(({ key }) => key),
  );
  if (back.size + gapsBack.size === 0) return edits;

  // The holes must come from the edits as they were: once the cuts are gone, so are the holes
  // whose neighbours name the stored edges.
  const reset = cutHoles(words, edits, fillerWords)
    .filter((hole) => hits(hole.start, hole.end))
    .reduce(resetCutEdges, edits);
  return { ...reset, cut: without(edits.cut, back), cutGaps: without(edits.cutGaps ?? [], gapsBack) };
}
