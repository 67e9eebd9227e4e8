import { isHidden } from '../../../shared/cuts/wordEdits.ts';
import type { Span } from '../../../shared/records/time.ts';
import { clipsCutHoles } from '../jobs/clipsFraming.ts';
import { spansForClip, wordsForClip, wordsInClip } from '../words/clipWords.ts';
import { correctedWords, type Transcript } from './correctedWords.ts';

/** What the export of a highlight ships of the transcript, in the clip's own seconds. */
export function clipsJobWords(transcript: Transcript, highlight: Span) {
  const { words, wordEdits } = transcript;
  const { start, end } = highlight;
  const spoken = wordsInClip(words, start, end);
  const kept = correctedWords(transcript, highlight);
  // Without any words the engine would listen again, and caption what the user hid.
  const captionsOff = kept.length === 0 && spoken.length > 0;
  const struck = captionsOff ? [] : spoken.filter((word) => isHidden(wordEdits, word));
  return {
    // A clip that was never previewed is framed by the engine, on whoever the labels say is speaking.
    words: wordsForClip(captionsOff ? spoken : kept, start, end, { labels: true }),
    struckWords: wordsForClip(struck, start, end),
    cutSpans: spansForClip(clipsCutHoles(words, wordEdits, highlight), start, end),
    captionsOff,
  };
}
