import type { PreviewWord } from '../../../shared/records/words.ts';

/** A silence this long begins a new paragraph. */
const PAUSE_SEC = 1;

export interface Paragraph {
  startSec: number;
  speaker?: number | undefined;
  /** Index of its first word in the transcript. */
  first: number;
  words: readonly PreviewWord[];
}

/** The transcript as it is read: a paragraph for each voice and each long breath. */
export function paragraphsOf(words: readonly PreviewWord[]): Paragraph[] {
  const starts = words.flatMap((word, i) => {
    const before = words[i - 1];
    const continues = before && before.speaker === word.speaker && word.start - before.end < PAUSE_SEC;
    return continues ? [] : [i];
  });
  return starts.map((first, i) => ({
    startSec: words[first]!.start,
    speaker: words[first]!.speaker,
    first,
    words: words.slice(first, starts[i + 1]),
  }));
}
