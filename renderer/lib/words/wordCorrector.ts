import type { KeyedWord } from '../../../shared/cuts/wordKeys.ts';
import type { WordEdits } from '../../../shared/records/words.ts';
import { patched } from '../patched.ts';
import { setOverride } from './displayText.ts';

/** What a key does to a text that is being corrected in place. */
export const correctorKey = (key: string): 'commit' | 'cancel' | null =>
  key === 'Enter' ? 'commit' : key === 'Escape' ? 'cancel' : null;

/** The edits with a word reading as it was typed; nothing typed, or the word's own text, takes a correction back. */
export const commitCorrection = (edits: WordEdits, word: KeyedWord, typed: string): WordEdits =>
  patched(edits, { overrides: setOverride(edits.overrides, word, typed) });
