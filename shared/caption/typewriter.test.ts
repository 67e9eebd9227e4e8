/*
 * Checks the timing of a title that types itself and the way its pieces share one count of
 * characters. `typewriterStills` says how many characters show and when; `typedSplit` applies such
 * a number to a single piece of a layout.
 */
import { expect, test } from 'vitest';
import { titleGraphemes, titleLayout, typedSplit } from './titleLayout.ts';
import { splitGraphemes, typewriterAt, typewriterStills } from './typewriter.ts';

test('a title types itself on whole frames, holds and is gone', () => {
  // Characters are due at 0.06, 0.1236 and 0.1872 s; each waits for the next whole frame, here 2,
  // 4 and 6.
  expect(typewriterStills(3, 30)).toEqual([
    { visible: 1, start: 2 / 30, end: 4 / 30 },
    { visible: 2, start: 4 / 30, end: 6 / 30 },
    { visible: 3, start: 6 / 30, end: 5.5 },
  ]);
  expect(typewriterStills(3, 25).at(-1)!.end).toBeCloseTo(5.52);
  // The last character comes at 191/30 s, too late for the usual end at 5.5 s, so it gets 1.5 s
  // more: 45 frames.
  expect(typewriterStills(100, 30).at(-1)).toEqual({ visible: 100, start: 191 / 30, end: 236 / 30 });
  // At 12 frames per second the fourth and fifth characters both fall on frame 4, so one still
  // shows them together.
  expect(typewriterStills(5, 12).map(({ visible }) => visible)).toEqual([1, 2, 3, 5]);
  expect(typewriterStills(0, 30)).toEqual([]);
  expect(typewriterStills(3, 0)).toEqual([]);
});

test('how much shows at a time', () => {
  const stills = typewriterStills(3, 30);
  // 0 means that nothing is typed yet, undefined that the title is gone; the end itself already
  // counts as gone.
  expect([0, 0.1, 0.15, 5.4999, 5.5].map((t) => typewriterAt(stills, t))).toEqual([0, 1, 2, 3, undefined]);
  expect(typewriterAt([], 1)).toBe(0);
});

test('a title in pieces: prefix, words, spaces and its emoji', () => {
  expect(splitGraphemes('👨‍👩‍👧é')).toHaveLength(2);
  const layout = titleLayout('Big  money', { prefix: '📍', emojiOn: true });
  expect(layout.words).toEqual(['Big', 'money']);
  expect(layout.parts.map(({ text, at, word }) => [text, at, word])).toEqual([
    ['Big', 1, 0],
    ['  ', 4, undefined],
    ['money', 6, 1],
  ]);
  expect(layout.emoji).toEqual({ text: ' 💵', at: 11, count: 2 });
  expect(titleGraphemes(layout)).toHaveLength(layout.count);
  const money = layout.parts[2]!;
  // "money" starts at 6 and has 5 characters: 8 typed in the whole title show 2 of them, and 11
  // show all.
  expect([undefined, 6, 8, 11].map((typed) => typedSplit(money, typed).shown)).toEqual([
    'money',
    '',
    'mo',
    'money',
  ]);
});
