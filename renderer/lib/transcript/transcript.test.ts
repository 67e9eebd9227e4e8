/*
 * Covers the transcript's pure helpers: sentence and paragraph breaks, speaker chips, labels, the
 * word menu and requests to open a word. The last group follows words that lie between pieces:
 * they are shown as cut, an edit restores them by growing pieces, and their time in the finished
 * video is looked up. Small builders turn pairs of times into words and pieces, so the expected
 * values can be worked out by hand.
 */
import { describe, expect, it } from 'vitest';
import { restore } from '../../../shared/cuts/wordEdits.ts';
import { EMPTY_EDITS } from '../../../shared/records/words.ts';
import { assembleSpans } from '../pieces/pieces.ts';
import { endsSentence, groupParagraphs, silenceLabel, speakerChips, stamp } from './paragraphs.ts';
import { takeTranscriptAsk } from './transcriptAsk.ts';
import { applyTranscriptEdit, restoreIntoPieces, transcriptView, wordFinishedSec } from './transcriptView.ts';
import { buildWordMenuItems } from './wordMenu.ts';

type Times = [start: number, end: number][];
const wordsAt = (times: Times) => times.map(([start, end], i) => ({ text: `w${i}`, start, end }));
/**
 * Ids follow the position, so an expected list also checks which piece survives: one that is
 * joined must keep the id of the first.
 */
const piecesAt = (times: Times) => times.map(([start, end], i) => ({ id: `p${i}`, start, end }));

it('tells the end of a sentence from numbers, titles and initials', () => {
  const ends = ['done.', 'Yes!', 'OK?', '(really.)', 'done."', 'конец.'];
  // "Yes." counts as an abbreviation, being a capital with at most two letters before the period.
  // "(really)." fails because two letters or digits must stand right before the mark, and the
  // curly quote is not among the closers allowed after it.
  const others = ['Yes.', 'Mr.', '19.', '2.50', 'I.', '(really).', 'done.”', 'and'];
  expect([...ends, ...others].filter(endsSentence)).toEqual(ends);
});

it('begins a paragraph after a pause, after sixty words and with each turn, and names a turn once', () => {
  const firsts = (...args: Parameters<typeof groupParagraphs>) =>
    groupParagraphs(...args).map(({ first }) => first);
  // The first gap, 0.85 s, keeps the paragraph open; the second is 0.9 s, and the limit itself
  // already breaks.
  expect(
    firsts(
      wordsAt([
        [0, 1],
        [1.85, 2.1],
        [3, 4],
      ]),
    ),
  ).toEqual([0, 2]);
  const long = wordsAt(Array.from({ length: 61 }, (_, i) => [i, i + 1]));
  expect(firsts(long)).toEqual([0, 60]);

  // The null makes a paragraph without a chip. It doesn't reset the last turn, so the "a" after it
  // gets no second chip.
  const turns = ['a', 'a', null, 'a', 'b'];
  const speakerOf = (i: number) =>
    turns[i] ? { turnId: turns[i], label: turns[i], color: '', low: false } : null;
  const paragraphs = groupParagraphs(long.slice(0, 5), (i) => turns[i]);
  expect(speakerChips(paragraphs, speakerOf).map((chip) => chip?.label)).toEqual([
    'a',
    undefined,
    undefined,
    'b',
  ]);
});

it('writes time stamps and silences', () => {
  // Seconds are rounded down, minutes run past 59 without hours, and negative times count as zero.
  expect([3599.9, 4500, -1].map(stamp)).toEqual(['59:59', '75:00', '0:00']);
  expect([2, 1.9].map(silenceLabel)).toEqual(['[Silence 2.0s]', '[Pause 1.9s]']);
});

const silence = { index: 4, gap: 1.2, cut: false, canCut: true };
it.each([
  ['inside a selection', { index: 2 }, 'Delete video|Delete text only', [1, 3]],
  ['outside it', {}, 'Delete video|Delete text only|Edit…|Remove the 1.2s silence before this', [4, 4]],
  [
    'after a cut silence',
    { silenceBefore: { ...silence, cut: true } },
    'Delete video|Delete text only|Edit…|Put the 1.2s silence back',
    [4, 4],
  ],
  [
    'after the first silence',
    { silenceBefore: { ...silence, canCut: false } },
    'Delete video|Delete text only|Edit…',
    [4, 4],
  ],
  ['that is struck', { index: 2, isStruck: true }, 'Revert', [1, 3]],
])('the menu of a word %s', (_, clicked, labels, [from, to]) => {
  const { items, range } = buildWordMenuItems({
    index: 4,
    selection: { from: 1, to: 3 },
    isStruck: false,
    silenceBefore: silence,
    ...clicked,
  });
  expect([items.map(({ label }) => label).join('|'), range]).toEqual([labels, { from, to }]);
});

it.each([
  ['the word with that start and end', { at: 1, end: 2 }, { index: 1 }],
  ['the first with that start', { at: 1.0004, end: 9 }, { index: 0 }],
  ['else the next word', { at: 2.5 }, { index: 2 }],
  ['nothing when it is old', { at: 1, made: -3100 }, { index: -1 }],
  ['nothing of another transcript', { at: 1, box: 'other' }, null],
])('a lane’s request finds %s', (_, ask, expected) => {
  // With `now` at 0, a request made at -3100 is past the 3000 ms limit. It is still this
  // transcript's, hence index −1 and not null.
  const mine = { step: 'edit', box: null } as const;
  expect(
    takeTranscriptAsk(
      { ...mine, made: 0, ...ask },
      mine,
      wordsAt([
        [1, 1],
        [1, 2],
        [3, 4],
      ]),
      0,
    ),
  ).toEqual(expected);
});

describe('words between pieces', () => {
  const words = wordsAt([
    [1, 2],
    [10.2, 10.8],
    [11, 11.9],
    [12.05, 13],
    [25, 26],
  ]);
  const bounds = { minSec: 0, maxSec: 30 };

  it('show as cut, and come back by growing a piece, never through the stored cuts', () => {
    const pieces = piecesAt([
      [0, 10],
      [12, 20],
    ]);
    const view = transcriptView(words, EMPTY_EDITS, pieces);
    // The last word isn't struck: its middle, 25.5, lies beyond the pieces' outer range of 0 to
    // 20.
    expect(view.edits.cut).toEqual(['10200|w1', '11000|w2']);
    // The piece ends at 10.92, the word's end plus padding, as that comes before the next word at
    // 11. The struck keys are taken out again, so the stored edits stay empty.
    expect(applyTranscriptEdit(view, restore(view.edits, [words[1]!]), words, pieces, bounds)).toEqual({
      wordEdits: EMPTY_EDITS,
      pieces: piecesAt([
        [0, 10.92],
        [12, 20],
      ]),
    });
    // Identity matters here: with nothing restored, the same list must come back, not an equal
    // copy.
    expect(applyTranscriptEdit(view, view.edits, words, pieces, bounds).pieces).toBe(pieces);
  });

  // In the first case the piece grows to 10.92 and then 12.02, past the start of the next at 12,
  // so the two become one. Pieces that touched beforehand stay split.
  it.each<[string, Times, number[], Times]>([
    [
      'a closed gap joins its pieces',
      [
        [0, 10],
        [12, 20],
      ],
      [2, 1],
      [[0, 20]],
    ],
    [
      'a split stays',
      [
        [0, 5],
        [5, 10],
        [12, 20],
      ],
      [1],
      [
        [0, 5],
        [5, 10.92],
        [12, 20],
      ],
    ],
    ['without a piece before, the next one grows back', [[12, 20]], [2], [[10.88, 20]]],
    [
      'a piece that ends inside the word grows over it',
      [
        [0, 10.3],
        [12, 20],
      ],
      [1],
      [
        [0, 10.92],
        [12, 20],
      ],
    ],
    [
      'reordered pieces stay apart',
      [
        [12, 20],
        [0, 10],
      ],
      [1, 2],
      [
        [12, 20],
        [0, 12.02],
      ],
    ],
  ])('%s', (_, pieces, restored, expected) => {
    expect(restoreIntoPieces(piecesAt(pieces), restored, words, bounds)).toEqual(piecesAt(expected));
  });

  it('are sought where they play', () => {
    const spans = assembleSpans(
      piecesAt([
        [10.3, 11],
        [0, 5],
        [11, 20],
      ]),
      () => ({ ...bounds, cuts: [] }),
    );
    // The second word starts before its piece, so its middle counts: 10.5 − 10.3 = 0.2. The third
    // starts at 11, where one piece ends and another begins; the later span wins, at 0.7 + 5 =
    // 5.7.
    expect(words.map((word) => wordFinishedSec(spans, word))).toEqual([1.7, 0.2, 5.7, 6.75, null]);
  });
});
