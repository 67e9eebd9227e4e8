/*
 * Runs one invented talk through `playedTitle` under different trims, pieces, word fixes and cuts.
 * The talk mixes sentences that make a title with one that does not, so the results show both
 * which sentences play whole and which of them is chosen.
 */
import { expect, test } from 'vitest';
import { bareWord } from '../../../shared/caption/bareWord.ts';
import { markAfter, punctuationOf } from '../../../shared/caption/punctuation.ts';
import { EMPTY_EDITS } from '../../../shared/records/words.ts';
import { saidWords } from '../../../tests/drivers/records/saidWords.ts';
import { playedTitle } from './playedTitle.ts';

const TALK = `You should never pay a fee at the Harbour Bank. So here we are in the old mill again.
  It turns out bees die of damp, not of cold. Nobody in the village had ever opened a hive. The best honey comes from lime trees.`;
const words = saidWords(TALK).map(({ text: word, ...span }) => ({ word, ...span }));
/**
 * `playedTitle` never reads this title; it works from the words alone.
 */
const preview = { status: 'ready' as const, words, title: 'Harbour Bank and fee' };
const clip = { durationSec: words.at(-1)!.end };

const startOf = (word: string): number => words.find((one) => one.word === word)!.start;
/**
 * The span ends where `last` begins, so that word is no longer part of it.
 */
const from = (first: string, last: string) => ({ start: startOf(first), end: startOf(last) });

const titleOf = (edited: Partial<Parameters<typeof playedTitle>[0]>, overrides = {}) =>
  playedTitle({ ...clip, ...edited }, preview, overrides);

test('the title speaks of what plays', () => {
  expect(titleOf({})).toBe('Nobody in the village had ever opened a hive');
  expect(titleOf({ trim: from('It', 'Nobody') })).toBe('Bees die of damp, not of cold');
  expect(titleOf({ trim: from('So', 'It') })).toBe('');
  // Null means that the transcript is not ready, unlike the empty text above, which means that no
  // sentence was good enough.
  expect(playedTitle(clip, { ...preview, status: 'loading' }, {})).toBeNull();
});

test('word fixes stand in it, and two places never make one sentence', () => {
  const honey = words.find(({ word }) => word === 'honey')!;
  // A fix is keyed by the word's start in whole milliseconds and its text.
  const overrides = { [`${Math.round(honey.start * 1000)}|honey`]: 'wax' };
  expect(titleOf({ trim: { start: startOf('best') - 0.4, end: clip.durationSec } }, overrides)).toBe(
    'The best wax comes from lime trees',
  );
  // "Nobody in the village" | "die of damp, not of cold."
  const pieces = [
    { id: 'a', ...from('Nobody', 'had') },
    { id: 'b', ...from('die', 'Nobody') },
  ];
  // The first piece lacks its sentence's end and the second its beginning, so both runs are
  // dropped before a title is sought.
  expect(titleOf({ pieces })).toBe('');
  const edits = { ...EMPTY_EDITS, cut: [`${Math.round(honey.start * 1000)}|honey`] };
  expect(titleOf({ trim: from('The', 'trees.'), wordEdits: edits })).not.toContain('honey');
});

test('words from Clips, whose marks stand beside their text, give the same title', () => {
  // Here the mark moves from the text into its own field; `asSaid` joins them again before
  // sentences are sought.
  const handed = words.map((word) => ({
    ...{ ...word, word: bareWord(word.word) },
    ...punctuationOf({ punctuation: markAfter(word.word) }),
  }));
  const trim = from('It', 'Nobody');
  expect(playedTitle({ ...clip, trim }, { ...preview, words: handed }, {})).toBe(titleOf({ trim }));
});
