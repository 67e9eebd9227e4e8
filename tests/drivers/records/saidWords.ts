import type { TranscriptWord } from '../../../shared/records/words.ts';

/** A transcript of the text as somebody says it: three words a second, a pause after each sentence. */
export function saidWords(text: string, { pauseSec = 0.4 } = {}): TranscriptWord[] {
  let at = 0;
  return text.split(/\s+/).map((word) => {
    const start = at;
    at += 0.33;
    const end = at;
    if (/[.?!]$/.test(word)) at += pauseSec;
    return { text: word, start, end };
  });
}
