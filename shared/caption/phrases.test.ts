/*
 * Checks where lines of captions break and when they show. Scripts of words become timed words
 * through `speech`, and `lines` keeps just the texts of the resulting phrases, so that most
 * breaking rules can be read as tables. The later tests go through `captionPhrases` with hand-made
 * loudness envelopes and breaks between recordings, and compare times as well. The last table
 * passes such phrases on to `withOpeningCaption`.
 */
import { expect, test } from 'vitest';
import { withOpeningCaption } from './openingCaption.ts';
import { captionPhrases, groupPhrases, recordingChanges } from './phrases.ts';

/** "0.2 so" starts a word 0.2 s after the one before; every word lasts 0.2 s. */
const speech = (script: string) => {
  // `at` carries the end of the word before. It starts at 1, so the first word runs from 1.05 to
  // 1.25 s.
  let at = 1;
  return script.split(' ').map((text) => {
    // A leading "|" makes a pause of 0.6 s, above the 0.5 s that lets a line close; 0.05 s stays
    // well below it.
    const pause = text.startsWith('|') ? 0.6 : 0.05;
    const word = { text: text.replace('|', ''), start: at + pause, end: at + pause + 0.2 };
    at = word.end;
    return word;
  });
};
const lines = (script: string, wordsPerCaption?: number) =>
  groupPhrases(speech(script), { wordsPerCaption }).map(({ text }) => text);

test.each([
  [
    'a pause after three words closes a line',
    'one two three |four five six',
    ['one two three', 'four five six'],
  ],
  ['a pause after two does not', 'one two |three four', ['one two three four']],
  [
    'neither does a comma before the third word',
    'well, so then, it went on',
    ['well, so then,', 'it went on'],
  ],
  ['six words fill a line, and a lone rest joins it', 'a b c d e f g', ['a b c d e f g']],
  [
    'a sentence’s last word stays with it, and a short one is said in a breath with the next',
    'enter the number followed by the pound key. please enter your name. yes. that is Dr. Lee.',
    ['enter the number followed by the pound key.', 'please enter your name.', 'yes. that is Dr. Lee.'],
  ],
  [
    'a sentence that ends a quotation ends its line, too',
    'she said "you pay them." the price was wrong',
    ['she said "you pay them."', 'the price was wrong'],
  ],
  ['a rest of three stands alone', 'a b c d e f g h i', ['a b c d e f', 'g h i']],
])('%s', (_, script, expected) => {
  expect(lines(script)).toEqual(expected);
});

test('a long line closes after 3.5 s', () => {
  // Words of 1 s start 1.2 s apart, so the gaps of 0.2 s close nothing and only the length of the
  // line can.
  const slow = ['a', 'b', 'c', 'd', 'e'].map((text, at) => ({ text, start: at * 1.2, end: at * 1.2 + 1 }));
  // "d" ends at 4.6 s and closes the line, but "e" is then a rest of one word and joins it again:
  // five words.
  expect(groupPhrases(slow).map(({ words }) => words.length)).toEqual([5]);
  // With five more words, "e" has others to form a line with and stays out of the first. That line
  // ends at 4.8 s, where "e" starts, and not at 4.6 s, where "d" ends.
  expect(
    groupPhrases([
      ...slow,
      ...slow.map((word) => ({ ...word, start: word.start + 6, end: word.end + 6 })),
    ])[0],
  ).toMatchObject({ text: 'a b c d', end: 4.8 });
});

test('a fixed number of words', () => {
  expect(lines('a b c d e', 2)).toEqual(['a b', 'c d', 'e']);
  // A fixed count overrides sense: neither the full stop after "people" nor the pause before
  // "knew" ends a line.
  expect(lines('we hired people. nobody |knew what to do.', 4)).toEqual([
    'we hired people. nobody',
    'knew what to do.',
  ]);
  // Half a word rounds down to 0, which groups by sense instead of making runs of no length.
  expect(lines('a b c d e', 0.5)).toEqual(['a b c d e']);
  expect(groupPhrases([], { wordsPerCaption: 2 })).toEqual([]);
});

test('words light when the sound begins, and lines still follow without gaps', () => {
  // Silence, then speech from 0.7 s, a pause, and speech again from 2.0 s.
  const envelope = Array.from({ length: 400 }, (_, bin) =>
    (bin >= 70 && bin < 150) || (bin >= 200 && bin < 300) ? -20 : -60,
  );
  // "a" and "c" are timed 0.2 s and 0.3 s after their sounds begin in the envelope; "b" follows
  // "a" without a new rise.
  const words = [
    { text: 'a', start: 0.9, end: 1.1 },
    { text: 'b', start: 1.1, end: 1.5 },
    { text: 'c', start: 2.3, end: 2.6 },
  ];
  const phrases = captionPhrases(words, 2, envelope);
  // Only words that open a stretch of sound get an `at`; their own `start` stays as it was. The
  // first line lasts until 2, the moved start of the second, and not until 1.5, where "b" ends.
  expect(phrases).toEqual([
    {
      text: 'a b',
      start: 0.7,
      end: 2,
      words: [{ ...words[0], at: 0.7 }, words[1]],
    },
    { text: 'c', start: 2, end: 2.6, words: [{ ...words[2], at: 2 }] },
  ]);
  const plain = captionPhrases(words, 2);
  // An envelope that is empty, or flat and so without any rise, must change nothing.
  expect(captionPhrases(words, 2, [])).toEqual(plain);
  expect(captionPhrases(words, 2, new Float32Array(400).fill(-90))).toEqual(plain);
});

test.each([0, 4])('no line crosses from one recording into the next, with %i words for each', (count) => {
  const words = speech('one two three four |five six');
  // "four" ends at 2.0 s and "five" starts at 2.6 s, so the break at 2.5 s lies in the pause and
  // the sound rises from 2.4 s, just before it.
  const breakSec = words[4]!.start - 0.1;
  // A sound rises in the first recording's last moment.
  const envelope = Array.from({ length: 400 }, (_, bin) => (bin >= breakSec * 100 - 10 ? -20 : -60));
  // The second piece continues file 0 and so makes no break; only the third does, at 2.5 s.
  const pieces = [
    { file: 0, at: 0 },
    { file: 0, at: words[2]!.start },
    { file: 1, at: breakSec },
  ];
  const breaks = recordingChanges(pieces, ({ file }) => file);
  // Grouped by sense, "five six" would join the line before as a rest of two. The first line must
  // also end with "four" rather than last until the next one, and "five" must not be drawn back to
  // the rise at 2.4 s.
  expect(captionPhrases(words, count, envelope, breaks)).toMatchObject([
    { text: 'one two three four', end: words[3]!.end },
    { text: 'five six', start: words[4]!.start },
  ]);
});

test.each([
  ['the video begins', 0.2, 0, [], 0],
  ['it, after a silence', 0.3, 0, [], 0.3],
  ['its clip begins in the recording', 5.2, 5, [], 5],
  ['it, and what is cut out between', 7, 5, [{ start: 5.1, end: 6.9 }], 5],
  ['it, and a silence that is cut to its last moments', 7, 5, [{ start: 5.1, end: 6.8 }], 7],
])('the first line stands from where %s', (_, said, clipStart, holes, stands) => {
  const words = ['one', 'two'].map((text, at) => ({ text, start: said + at, end: said + at + 0.5 }));
  const lines = withOpeningCaption(captionPhrases(words, 1), clipStart, holes);
  // Only the first line may move; the second keeps the start of its word.
  expect(lines.map(({ start }) => start)).toEqual([stands, said + 1]);
});
