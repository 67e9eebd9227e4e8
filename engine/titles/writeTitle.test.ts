/*
 * Checks titles from the words of a talk to the finished text: which phrase is chosen, and what
 * the intensity adds to it.
 */
import { expect, test } from 'vitest';
import { bareWord } from '../../shared/caption/bareWord.ts';
import { saidWords } from '../../tests/drivers/records/saidWords.ts';
import { writeTitle } from './writeTitle.ts';

/**
 * The question gets the bonus for an opening one only if the greeting before it is dropped as
 * housekeeping, which makes it the first sentence.
 */
const TALK =
  'Welcome back to the show. And why did you stop? Because small teams talk. The secret is to say no.';

test.each([
  ['accurate', TALK, 'Why did you stop?'],
  ['exaggerated', TALK, 'Why did you stop?!'],
  ['super', TALK, "You won't believe this: Why did you stop?!"],
  ['accurate', '', ''],
] as const)('%s: %s', (intensity, text, title) => {
  const words = text ? saidWords(text) : [];
  expect(writeTitle(words, intensity)).toBe(title);
  // Words that the job brings have lost their marks: the pauses tell the sentences.
  expect(
    writeTitle(
      words.map((word) => ({ ...word, text: bareWord(word.text) })),
      intensity,
    ),
  ).toBe(title);
});

// In the last row no phrase serves as a title, so the topic is named instead: "night trains" comes
// first as the most mentioned, and "timetable" is the next thing that shares no word with it.
test.each([
  ['So, um, I think the the best teams, you know, write things down.', 'The best teams write things down'],
  ['And he said, "Never borrow money from your family.', expect.not.stringContaining('"')],
  [
    'We went back and forth on this for a long time over the summer with the whole board, but nobody wants to pay for software twice.',
    'Nobody wants to pay for software twice',
  ],
  [
    'It is what it is. If you ask the customers. Small teams beat big budgets. We wanted to...',
    'Small teams beat big budgets',
  ],
  [
    'What we did over all those years with the night trains was mostly to argue about the timetable of the night trains with anyone who would stand still.',
    'Night trains and timetable',
  ],
])('a title is a whole phrase that reads alone: %s', (text, title) => {
  // toEqual, since one row expects a matcher instead of a text, and toBe would compare the two by
  // identity.
  expect(writeTitle(saidWords(text), 'accurate')).toEqual(title);
});
