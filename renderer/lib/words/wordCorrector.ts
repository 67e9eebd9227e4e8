import type { KeyedWord } from '../../../shared/cuts/wordKeys.ts';
import { patched } from '../../../shared/general/patched.ts';
import type { WordEdits } from '../../../shared/records/words.ts';
import { setOverride } from './displayText.ts';

/** What a key does to a text that is being corrected in place. */
export const correctorKey = (key: string): 'commit' | 'cancel' | null =>
  key === 'Enter' ? 'commit' : key === 'Escape' ? 'cancel' : null;

/** The edits with a word reading as it was typed; nothing typed, or the word's own text, takes a correction back. */
export function commitCorrection(edits: WordEdits, word: KeyedWord, typed: string): WordEdits {
  return patched(edits, { overrides: setOverride(edits.overrides, word, typed) });
}
