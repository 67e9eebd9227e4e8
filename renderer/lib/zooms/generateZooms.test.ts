/*
 * Checks where automatic zooms are placed: snap zooms between cuts, the time a moment's zoom is
 * held, and how generateZooms joins both with the zooms that exist. Kept ranges are source seconds
 * in play order, while distances between zooms are measured in the finished cut.
 */
import { describe, expect, test } from 'vitest';
import { EMPTY_EDITS, type TranscriptWord } from '../../../shared/records/words.ts';
import { frozen } from '../../../tests/drivers/records/frozen.ts';
import { zoomOf } from '../../../tests/drivers/records/zoomOf.ts';
import { generateZooms, type ZoomPlan } from './generateZooms.ts';
import { momentSpan } from './momentZooms.ts';
import type { KeptRanges } from './outputTime.ts';
import { snapZooms } from './snapZooms.ts';

const spansFor = (kept: KeptRanges) => snapZooms(kept, () => 'id').map(({ start, end }) => [start, end]);

// Each case gives the kept ranges and the source spans expected. In the first, the cuts play at 5
// and 9, each at least 3 s from the last change, so the zoom runs from the end of range one to the
// end of range two, [5, 10]. In the third, the stretch from 11 to 12 is too short to change back
// for.
test.each<[string, KeptRanges, number[][]]>([
  [
    'closer at the first cut, back at the second',
    [
      [0, 5],
      [6, 10],
      [12, 20],
    ],
    [[5, 10]],
  ],
  [
    'a cut too soon after the start is passed over',
    [
      [0, 2],
      [3, 8],
      [9, 14],
    ],
    [[8, 14]],
  ],
  ['no cut, no zoom', [[0, 20]], []],
  [
    'over a short stretch the picture stays closer',
    [
      [0, 5],
      [6, 10],
      [11, 12],
      [13, 20],
    ],
    [[5, 12]],
  ],
  // The zoomed stretches stand apart in the source, so each has a zoom of its own.
  [
    'pieces out of order',
    [
      [30, 35],
      [0, 5],
      [10, 12],
      [6, 9],
    ],
    [
      [0, 5],
      [9, 12],
    ],
  ],
])('%s', (_, kept, spans) => {
  expect(spansFor(kept)).toEqual(spans);
});

const word = (text: string, start: number, end = start + 0.3): TranscriptWord => ({ text, start, end });

// The zoom starts 0.2 s before its word and adds 0.3 s of easing at each end. "Really?" ends at
// 10.3, so the shortest hold applies: 9.8 + 0.3 + 1 + 0.3 = 11.4. In the second case 12.9 comes
// from the longest hold, 9.8 + 0.3 + 2.5 + 0.3.
test.each([
  ['a sentence that ends at once holds a second', [word('Really?', 10)], [9.8, 11.4]],
  [
    'a long sentence holds two and a half',
    [word('So', 10), ...[10.5, 11, 12, 15].map((t) => word('on', t, t + 0.9))],
    [9.8, 12.9],
  ],
  ['a pause ends the sentence', [word('So', 10), word('it', 10.5, 11.9), word('goes', 12.4)], [9.8, 12.2]],
])('%s', (_, transcript, [start, end]) => {
  const span = momentSpan(transcript, transcript[0]!);
  expect(span.start).toBeCloseTo(start!, 9);
  expect(span.end).toBeCloseTo(end!, 9);
});

describe('a window', () => {
  // One word a second, each 0.3 s long: the 0.7 s pause ends a sentence after every word, so a
  // moment at second i spans i − 0.2 to i + 1.4.
  const transcript = frozen(Array.from({ length: 60 }, (_, i) => word(i % 4 === 3 ? 'end.' : 'word', i)));
  const plan = (change: Partial<ZoomPlan>): ZoomPlan =>
    frozen({
      existing: [],
      window: { start: 0, end: 60 },
      transcript,
      edits: EMPTY_EDITS,
      fillerWords: false,
      momentWords: [],
      ...change,
    });
  const startsOf = (change: Partial<ZoomPlan>) =>
    generateZooms(plan(change)).map(({ id, start }) => [id, Math.round(start * 10) / 10]);

  test('moments stand at least 15 s apart and away from cuts', () => {
    const momentWords = [40, 10, 20, 27].map((i) => transcript[i]!);
    // Moments are taken in time order, not list order: 20 is too near 10, 27 is 17 s on and fits,
    // and 40 is then only 13 s away.
    expect(startsOf({ momentWords })).toEqual([
      ['auto-zoom-0', 9.8],
      ['auto-zoom-1', 26.8],
    ]);
    const kept: KeptRanges = [
      [0, 12],
      [13, 30],
      [31, 60],
    ];
    // The cuts make a snap zoom from 12 to 30, which covers 20 and 27. The moment at 10 ends less
    // than 3 s before that change, so only 40 is added.
    expect(startsOf({ momentWords, kept })).toEqual([
      ['auto-zoom-0', 12],
      ['auto-zoom-1', 39.8],
    ]);
  });

  test('the zooms of the user and of other windows stay, and their ids are not taken again', () => {
    const existing = [
      zoomOf(9, 11, { id: 'auto-zoom-1', origin: 'user' }),
      zoomOf(20, 22, { id: 'auto-zoom-2' }),
      zoomOf(70, 72, { id: 'auto-zoom-0' }),
    ];
    const momentWords = [10, 40].map((i) => transcript[i]!);
    // The automatic zoom at 20 lies in the window and is replaced, but its id still counts as
    // taken, so the new one gets 3. The moment at 10 falls on the user's zoom and is passed over.
    expect(startsOf({ existing, momentWords })).toEqual([
      ['auto-zoom-1', 9],
      ['auto-zoom-3', 39.8],
      ['auto-zoom-0', 70],
    ]);
    const outside = plan({ existing: [existing[2]!], kept: [] });
    // With nothing kept and nothing removed, the caller gets its own list back, not a copy.
    expect(generateZooms(outside)).toBe(outside.existing);
  });
});
