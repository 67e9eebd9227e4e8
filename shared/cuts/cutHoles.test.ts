/*
 * Follows edits through to the holes that players skip: which time a cut takes out, how far its
 * edges can be dragged, and what restoring undoes. Most cases share one small transcript whose
 * silences are chosen around the pad of 0.12 s. Expected times therefore depend on both the word
 * times below and the limits in autoSpans.ts and holeEdges.ts.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { always } from '../../tests/drivers/always.ts';
import { anyEditStep, anyTranscript, wordsOf } from '../../tests/drivers/records/anyTranscript.ts';
import { EMPTY_EDITS, type TranscriptWord, type WordEdits } from '../records/words.ts';
import { resetCutEdges, restoreSpan, setCutEdge } from './cutEdges.ts';
import { type CutHole, cutHoles, cutSpans } from './cutHoles.ts';
import { restore, setCut, setGapCut } from './wordEdits.ts';

/**
 * The silences last 0.5, 0.1, 1 and 1 s. Only the second is too short to hold a pad on both sides.
 */
const words = wordsOf(
  ['one', 1, 1.4],
  ['two', 1.9, 2.3],
  ['um', 2.4, 2.6],
  ['three', 3.6, 4],
  ['four', 5, 5.4],
);
const [one, two, um, three, four] = words;
const cut = (...gone: TranscriptWord[]) => setCut(EMPTY_EDITS, gone, true);
const onlyHole = (edits: WordEdits): CutHole => {
  const holes = cutHoles(words, edits);
  expect(holes).toHaveLength(1);
  return holes[0]!;
};

// Starting from 0 also rules out negative times. Holes may touch, but none may be empty.
test('holes stand in order and apart, whatever was cut and dragged', () => {
  always(
    fc.property(
      anyTranscript,
      fc.array(anyEditStep, { maxLength: 12 }),
      fc.boolean(),
      (all, steps, fillers) => {
        const edits = steps.reduce<WordEdits>((edits, step) => step(all, edits), EMPTY_EDITS);
        let last = 0;
        for (const { start, end } of cutSpans(all, edits, fillers)) {
          expect(start).toBeGreaterThanOrEqual(last);
          expect(end).toBeGreaterThan(start);
          last = end;
        }
      },
    ),
    1000,
  );
});

// In the last case "um" makes 2.4 to 2.72 and the silence 2.72 to 3.48; they touch, so they merge.
test.each<[string, WordEdits, [number, number][]]>([
  ['reaches 0.12 s into a long silence, not into a short one', cut(two), [[1.78, 2.3]]],
  ['joins neighbouring words', cut(two, um), [[1.78, 2.72]]],
  ['has no end beyond the last word but the pad', cut(four), [[4.88, 5.52]]],
  [
    'leaves 0.12 s beside the words around a silence',
    setGapCut(EMPTY_EDITS, um, three, true),
    [[2.72, 3.48]],
  ],
  ['is not made by a silence that short', setGapCut(EMPTY_EDITS, two, um, true), []],
  ['joins a word with the silence that it touches', setGapCut(cut(um), um, three, true), [[2.4, 3.48]]],
])('a hole %s', (_, edits, spans) => {
  expect(cutSpans(words, edits)).toEqual(spans.map(([start, end]) => ({ start, end })));
});

// Neither silence has room to reach into, which leaves 0.02 s. The hole is widened around the
// middle, 1.06, to 1 and 1.12.
test('a very short word makes a hole of 0.12 s around its middle', () => {
  const close = wordsOf(['a', 0.5, 1], ['b', 1.05, 1.07], ['c', 1.1, 2]);
  expect(cutSpans(close, setCut(EMPTY_EDITS, [close[1]], true))).toEqual([{ start: 1, end: 1.12 }]);
});

// Pairing looks through "um", so "two" and "three" count as neighbours and their gap key is found.
// Without it, that key matches no silence.
test('with filler pairing a cut silence takes the filler in it along', () => {
  const edits = setGapCut(EMPTY_EDITS, two, three, true);
  expect(cutSpans(words, edits, true)).toEqual([{ start: 2.42, end: 3.48 }]);
  expect(cutSpans(words, edits, false)).toEqual([]);
});

// The middles of "one" and "um" are 1.2 and 2.5, and an edge stops 0.001 s short of them. A hole
// at the very start or end has no word there to hold an edge.
test('an edge is dragged no further than the middle of the words beside it', () => {
  const hole = onlyHole(cut(two));
  expect(onlyHole(setCutEdge(cut(two), hole, 'start', 0)).start).toBe(1.201);
  expect(onlyHole(setCutEdge(cut(two), hole, 'end', 9))).toMatchObject({ end: 2.499, manualEnd: true });
  expect(onlyHole(cut(one)).startRange).toBeNull();
  expect(onlyHole(cut(four)).endRange).toBeNull();
});

// Both edges stop beside 2.1, the middle of "two". Only 0.002 s would remain, under the minimum of
// 0.02, so the automatic times show while the stored edges still count as manual.
test('edges dragged together show the automatic hole again', () => {
  const hole = onlyHole(cut(two));
  const edits = setCutEdge(setCutEdge(cut(two), hole, 'start', 9), hole, 'end', 0);
  expect(edits.cutEdges).toEqual({ 'after:1000|one': 2.099, 'before:2400|um': 2.101 });
  expect(onlyHole(edits)).toMatchObject({ ...hole.auto, manualStart: true, manualEnd: true });
  expect(resetCutEdges(edits, hole).cutEdges).toEqual({});
});

// Once "um" is cut, "three" borders the hole and has no stored edge. The one kept under "um"
// applies again when that word returns.
test('a dragged edge belongs to the word beside the hole', () => {
  const dragged = setCutEdge(cut(two), onlyHole(cut(two)), 'end', 2.45);
  const longer = setCut(dragged, [um], true);
  expect(onlyHole(longer)).toMatchObject({ end: 2.72, manualEnd: false });
  expect(onlyHole(restore(longer, [um], words)).end).toBe(2.45);
});

test('reverting a hole brings back its words and silences and forgets its edges', () => {
  const edits = setGapCut(cut(two, um), um, three, true);
  const hole = onlyHole(edits);
  const dragged = setCutEdge(setCutEdge(edits, hole, 'start', 1.7), hole, 'end', 3.7);
  expect(restoreSpan(dragged, words, onlyHole(dragged))).toEqual({ ...EMPTY_EDITS, cutEdges: {} });
  // This span overlaps the dragged hole but stops where "two" begins, so no cut word or silence
  // lies under it.
  expect(restoreSpan(dragged, words, { start: 1, end: two.start })).toBe(dragged);
});

test('a cut silence dragged as narrow as it goes stays 0.02 s long', () => {
  for (let tenths = 20; tenths < 60; tenths++) {
    const pair = wordsOf(['a', 0.5, 1], ['b', tenths / 10, 7]);
    const edits = setGapCut(EMPTY_EDITS, ...pair, true);
    const [hole] = cutHoles(pair, edits);
    const [narrowed] = cutSpans(pair, setCutEdge(edits, hole!, 'start', 99));
    expect(narrowed!.end - narrowed!.start).toBeCloseTo(0.02, 9);
  }
});
