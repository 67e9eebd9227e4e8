import { overrideKey } from '../../../shared/cuts/wordKeys.ts';
import type { TranscriptWord, WordEdits } from '../../../shared/records/words.ts';

/** A word as the service reads it: text, start and end in source seconds. */
export interface AiWord {
  w: string;
  s: number;
  e: number;
}

const AI_WORD_MAX = 64;

/** Cuts an endless word short, but never through a character. */
export function clipWord(text: string): string {
  if (text.length <= AI_WORD_MAX) return text;
  const last = text.charCodeAt(AI_WORD_MAX - 1);
  return text.slice(0, last >= 0xd800 && last <= 0xdbff ? AI_WORD_MAX - 1 : AI_WORD_MAX);
}

/** The words as the user reads them. */
export const aiWordsOf = (words: readonly TranscriptWord[], overrides: WordEdits['overrides']): AiWord[] =>
  words.map((word) => ({
    w: clipWord(overrides[overrideKey(word)] ?? word.text),
    s: word.start,
    e: word.end,
  }));

/** The published cyrb53 hash with seed 0. */
function cyrb53(text: string): number {
  let a = 0xdeadbeef;
  let b = 0x41c6ce57;
  for (let i = 0; i < text.length; i++) {
    const unit = text.charCodeAt(i);
    a = Math.imul(a ^ unit, 2654435761);
    b = Math.imul(b ^ unit, 1597334677);
  }
  a = Math.imul(a ^ (a >>> 16), 2246822507) ^ Math.imul(b ^ (b >>> 13), 3266489909);
  b = Math.imul(b ^ (b >>> 16), 2246822507) ^ Math.imul(a ^ (a >>> 13), 3266489909);
  return 4294967296 * (2097151 & b) + (a >>> 0);
}

export const cuesKey = (words: readonly AiWord[], language: string): string =>
  cyrb53(JSON.stringify([language, words.map(({ w, s, e }) => ({ w, s, e }))])).toString(36);
