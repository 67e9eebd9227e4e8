import { hasEndMark } from '../speech/sentences.ts';

/** What follows a word whose text is shown without it. Lines of captions end there. */
export interface Punctuated {
  punctuation?: string;
}

/** The mark at which a line may end after a text, quoted or not, or an empty text: "Dr." wants its name beside it. */
export function markAfter(text: string): string {
  const mark = /([.!?,؛،…])["”’'»)]*$/.exec(text)?.[1] ?? '';
  return mark === '.' && !hasEndMark(text) ? '' : mark;
}

/** The word with the mark that stands beside its text: whoever looks for sentences would else find none. */
export const withMark = <W extends Punctuated & { text: string }>(word: W): W =>
  word.punctuation && !markAfter(word.text) ? { ...word, text: word.text + word.punctuation } : word;

/** For whoever copies a word field by field. */
export const punctuationOf = ({ punctuation }: Punctuated): Punctuated =>
  punctuation ? { punctuation } : {};
