/*
 * Checks which repeats, fillers and silences are proposed as cuts, and how a window is taken in
 * and measured around its holes. `speech` turns words and pauses into timed words, and `kept` runs
 * `detectAutoCuts` on them and answers the texts that remain. Cuts that the user made are set up
 * with `setCut` beforehand, because they change which silences count.
 */
import { describe, expect, test } from 'vitest';
import { applyAutoCuts } from '../../../shared/cuts/autoCuts.ts';
import { setCut } from '../../../shared/cuts/wordEdits.ts';
import { overrideKey } from '../../../shared/cuts/wordKeys.ts';
import { EMPTY_EDITS, type TranscriptWord } from '../../../shared/records/words.ts';
import { wordsOf } from '../../../tests/drivers/records/anyTranscript.ts';
import { headTail, newHoles, outputSeconds } from './autoEditWindow.ts';
import { detectAutoCuts } from './detectAutoCuts.ts';

const window = { start: 0, end: 60 };

/** Words of 0.3 s, with the silence before each: `speech('I', 0.3, 'I')`. Without a number it is 0.1 s. */
function speech(...parts: (string | number)[]): TranscriptWord[] {
  let sec = 1;
  return wordsOf(
    ...parts.flatMap((part): [string, number, number][] => {
      if (typeof part === 'number') {
        // Each word adds 0.1 s before itself, so that much is taken off here. In `speech('I', 0.3,
        // 'I')` the first word ends at 1.4, this gives 1.6, and the second starts at 1.7.
        sec = Math.round((sec + part - 0.1) * 1000) / 1000;
        return [];
      }
      const start = Math.round((sec + 0.1) * 1000) / 1000;
      sec = Math.round((start + 0.3) * 1000) / 1000;
      return [[part, start, sec]];
    }),
  );
}

const kept = (words: readonly TranscriptWord[], options = {}) => {
  const { words: gone } = detectAutoCuts({ transcript: words, edits: EMPTY_EDITS, window, ...options });
  return words.filter((word) => !gone.includes(overrideKey(word))).map((word) => word.text);
};

// A repeat must follow within 0.6 s, so 0.7 s is too late. Fillers are left out before words are
// compared, so 'I um I' is a repeat with 0.5 s between. 'very' alone may be doubled, but four of
// them match as a repeated pair, and the first pair goes. A filler may touch its neighbours but
// not overlap them, while a repeat 0.02 s after its neighbour stays.
test.each([
  ['a repeat', ['I', 0.3, 'I', 'think'], 'I think'],
  ['a repeat too late', ['I', 0.7, 'I', 'think'], 'I I think'],
  ['a repeat around a filler', ['I', 'um', 'I', 'think'], 'I think'],
  [
    'words doubled on purpose',
    ['very', 'very', 'that', 'that', '2', '2', 'two', 'two'],
    'very very that that 2 2 two two',
  ],
  ['a double repeat', ['very', 'very', 'very', 'very'], 'very very'],
  ['a repeated phrase', ['you', 'know', 0.2, 'you', 'know'], 'you know'],
  ['a filler', ['so', 'Um,', 'yes'], 'so yes'],
  ['a filler that touches its neighbours', ['so', 0, 'um', 0, 'yes'], 'so yes'],
  ['a filler that overlaps its neighbour', ['so', -0.02, 'um', 'yes'], 'so um yes'],
  ['a repeat that touches its neighbour', ['so', 0.02, 'I', 'I', 'think'], 'so I I think'],
])('%s', (_, parts, left) => {
  expect(kept(speech(...parts)).join(' ')).toBe(left);
});

test('what the user took back stays, and false starts go', () => {
  const words = speech('so', 'I', 'went', 'um', 'so', 'I', 'think');
  // Keeping 'um' leaves all seven words: 'so I' comes back only after other words, so it is no
  // immediate repeat.
  expect(kept(words, { keep: new Set([overrideKey(words[3]!)]) })).toHaveLength(7);
  expect(kept(words, { falseStarts: [words.slice(0, 3)] }).join(' ')).toBe('so I think');
});

describe('silences', () => {
  const gapsOf = (words: readonly TranscriptWord[], edits = EMPTY_EDITS) =>
    detectAutoCuts({ transcript: words, edits, window }).gaps.length;

  test.each([
    [0.7, 0],
    [0.74, 0],
    [0.75, 1],
    [0.8, 1],
  ])('of %d s between kept words: %d cut', (gap, count) => {
    expect(gapsOf(speech('one', gap, 'two'))).toBe(count);
  });

  test('around a cut word count together', () => {
    const words = speech('one', 0.4, 'cut', 0.4, 'two');
    // Each 0.4 s is too short by itself. With the word between them cut they make 0.8 s, and the
    // silence on either side becomes a gap of its own.
    expect([gapsOf(words), gapsOf(words, setCut(EMPTY_EDITS, [words[1]!], true))]).toEqual([0, 2]);
  });

  test.each([
    [0.2, 0],
    [0.3, 1],
  ])('of %d s beside words cut at the start: %d cut', (gap, count) => {
    // Beside a cut at the start a shorter silence is enough than between two kept words.
    const words = speech('cut', gap, 'one', 'two');
    expect(gapsOf(words, setCut(EMPTY_EDITS, [words[0]!], true))).toBe(count);
  });
});

test('a filler that is no more than a point goes only with the silence around it', () => {
  // The filler lasts 0.03 s, below the 0.05 s of a point, with half of the silence on each side.
  // Halves of 0.2 s stay and so does the filler; halves of 0.75 s go and take it along.
  const around = (silence: number) =>
    wordsOf(['one', 0, 1], ['um', 1 + silence / 2, 1.03 + silence / 2], ['two', 1.03 + silence, 3]);
  expect([kept(around(0.4)), kept(around(1.5))].map((words) => words.length)).toEqual([3, 2]);
});

describe('a window', () => {
  const words = wordsOf(['one', 2, 2.5], ['two', 3.5, 4]);

  test('is taken in to its words', () => {
    // The padding is 0.12 s before the first word and three times that after the last: 2 - 0.12
    // and 4 + 0.36.
    expect(headTail(words, EMPTY_EDITS, window)).toEqual({ start: 1.88, end: 4.36 });
    // The result would last 2.48 s, less than 3, so the window itself comes back.
    expect(headTail(words, EMPTY_EDITS, window, { minLen: 3 })).toBe(window);
    expect(headTail([], EMPTY_EDITS, window)).toBe(window);
  });

  test('begins with no flash before its first hole', () => {
    const close = wordsOf(['zero', 1, 1.78], ['one', 2, 2.5], ['two', 3.5, 4]);
    const edits = setCut(EMPTY_EDITS, [close[1]], true);
    // The padded start would be 1.88 and the hole begins at 1.9. The 0.02 s between them is less
    // than a frame, so the window starts at the hole.
    expect(headTail(close, edits, { start: 1.8, end: 60 })).toEqual({ start: 1.9, end: 4.36 });
  });

  test('is measured by its new holes and by what plays', () => {
    const after = applyAutoCuts(EMPTY_EDITS, { words: [overrideKey(words[0])], gaps: [] });
    expect([newHoles(words, EMPTY_EDITS, after), newHoles(words, after, after)]).toEqual([1, 0]);
    // The hole takes the 0.5 s of the word and 0.24 s around it.
    expect(outputSeconds(words, after, { start: 0, end: 10 })).toBeCloseTo(10 - 0.74, 9);
  });
});
