import type { PreviewWord } from '../../../shared/records/words.ts';

/** A silence this long begins a new paragraph. */
const PAUSE_SEC = 1;

export interface Paragraph {
  startSec: number;
  /** Index of its first word in the transcript. */
  first: number;
  words: readonly PreviewWord[];
}

/** Splits the transcript into paragraphs at long pauses. */
export function paragraphsOf(words: readonly PreviewWord[]): Paragraph[] {
  const starts = words.flatMap((word, i) => {
    const before = words[i - 1];
    return before && word.start - before.end < PAUSE_SEC ? [] : [i];
  });
  return starts.map((first, i) => ({
    startSec: words[first]!.start,
    first,
    words: words.slice(first, starts[i + 1]),
  }));
}
