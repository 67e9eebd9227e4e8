import { wholeMs } from '../records/time.ts';
import type { GapKey, WordEdits, WordKey } from '../records/words.ts';

/** What a word's key is built from. */
export interface KeyedWord {
  text: string;
  start: number;
}

export const overrideKey = (word: KeyedWord): WordKey => `${wholeMs(word.start)}|${word.text}`;

export const gapKey = (prev: KeyedWord, next: KeyedWord): GapKey =>
  `${overrideKey(prev)}>${overrideKey(next)}`;

const FILLERS: ReadonlySet<string> = new Set(
  'um umm uh uhh uhm er err erm ah ahh eh hmm hm mm mmm'.split(' '),
);

/** A word as it is compared: without case and punctuation. */
export const normWord = (text: string): string => text.toLowerCase().replace(/[^\p{L}\p{N}_']/gu, '');

export const isFiller = (text: string): boolean => FILLERS.has(normWord(text));

/** Whether silences are measured across this word: what counts is what the user reads. */
export const isTransparentFiller = (word: KeyedWord, overrides: WordEdits['overrides']): boolean =>
  isFiller(overrides[overrideKey(word)] ?? word.text);
