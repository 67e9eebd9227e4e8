import type { SaidSentence } from '../highlights/saidSentences.ts';

const LONGEST_TITLE = 64;
const TITLE_WORDS = { least: 3, most: 11 };

const capital = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1);

/** A sentence as one writes a title: no "so" or "and" in front, no full stop behind. */
const asTitle = ({ text, question }: SaidSentence): string => {
  const line = text
    .replace(/^(?:(?:and|so|but|well|now|then|because|okay|ok|yes|yeah|no|oh)[, ]+)+/i, '')
    .replace(/[.,;:…]+$/, '');
  return capital(question && !line.endsWith('?') ? `${line}?` : line);
};

const shorten = (title: string): string => {
  if (title.length <= LONGEST_TITLE) return title;
  const cut = title.slice(0, LONGEST_TITLE);
  return `${cut.slice(0, cut.lastIndexOf(' '))}…`;
};

const fits = (sentence: SaidSentence): boolean => {
  const count = asTitle(sentence).split(/\s+/).length;
  return count >= TITLE_WORDS.least && count <= TITLE_WORDS.most;
};

/** The strongest sentence, of a title's length if there is one. */
export function strongestLine(sentences: readonly SaidSentence[]): string {
  const choice = sentences.filter(fits);
  const strongest = (choice.length > 0 ? choice : sentences).reduce<SaidSentence | undefined>(
    (best, sentence) => (!best || sentence.worth > best.worth ? sentence : best),
    undefined,
  );
  return strongest ? shorten(asTitle(strongest)) : '';
}

/** The sentence that makes one curious and promises nothing else: the opening question, else the strongest one. */
export function titleFor(sentences: readonly SaidSentence[]): string {
  const first = sentences[0];
  return first?.question && fits(first) ? shorten(asTitle(first)) : strongestLine(sentences);
}
