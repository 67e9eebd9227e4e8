import { type KeyedWord, overrideKey } from '../../../shared/cuts/wordKeys.ts';
import { isRec, isStr } from '../../../shared/general/typeGuards.ts';
import type { WordEdits } from '../../../shared/records/words.ts';

/** A correction that holds in every transcript: what is heard, and what it reads as. */
export interface Term {
  from: string;
  to: string;
}

type Terms = readonly Term[];

const EDGES = /^[^\p{L}\p{N}'-]+|[^\p{L}\p{N}'-]+$/gu;

/** Normalises a word for comparison: texts with the same key are the same word. */
const termKey = (text: string): string => text.toLowerCase().replace(EDGES, '');

export const isTerm = (value: unknown): value is Term => isRec(value) && isStr(value.from) && isStr(value.to);

const without = (terms: Terms, key: string): Terms => {
  const rest = terms.filter((term) => termKey(term.from) !== key);
  return rest.length === terms.length ? terms : rest;
};

/** The newest last; the same list when there is nothing to learn. */
export function learnTerm(terms: Terms, from: string, to: string): Terms {
  const key = termKey(from);
  const text = to.trim();
  if (key === '' || text === '' || termKey(text) === key) return terms;
  return [...without(terms, key), { from, to: text }];
}

export const forgetTerm = (terms: Terms, from: string): Terms => without(terms, termKey(from));

/** The corrections that the vocabulary makes to these words. */
export function vocabularyOverrides(words: readonly KeyedWord[], terms: Terms): Record<string, string> {
  if (terms.length === 0) return {};
  const known = new Map(terms.map(({ from, to }) => [termKey(from), to]));
  return Object.fromEntries(
    words.flatMap((word) => {
      const to = known.get(termKey(word.text));
      return to === undefined ? [] : [[overrideKey(word), to]];
    }),
  ) satisfies WordEdits['overrides'];
}
