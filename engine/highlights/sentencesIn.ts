import { lengthOf, type Span } from '../../shared/records/time.ts';
import type { TranscriptWord } from '../../shared/records/words.ts';
import { findSentences } from '../../shared/speech/sentences.ts';

/** The words of the sentences that lie mostly in a stretch, whole: a clip would else begin or end within one. */
export function sentencesIn(words: readonly TranscriptWord[], span: Span): TranscriptWord[] {
  const touching = findSentences(words)
    .map(({ from, to }) => {
      const sentence = { start: words[from]!.start, end: words[to - 1]!.end };
      const insideSec = Math.min(sentence.end, span.end) - Math.max(sentence.start, span.start);
      return { from, to, insideSec, share: insideSec / lengthOf(sentence) };
    })
    .filter(({ insideSec }) => insideSec > 0);
  const mostly = touching.filter(({ share }) => share >= 0.5);
  // A short stretch may hold only parts of long ones.
  return (mostly.length > 0 ? mostly : touching).flatMap(({ from, to }) => words.slice(from, to));
}
