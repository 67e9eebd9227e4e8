import type { TranscriptWord } from '../../shared/records/words.ts';
import { type Chunk, chunkWithin, endOf, SPEECH, WINDOW_SEC } from './chunks/chunk.ts';

/** The detector hears a word end late, by up to so much. Without this, pauses would get shorter. */
const LATE_SEC = 0.1;

/**
 * The words, each with the speech that goes on after it without a pause and is no word of its own: a drawn-out end, or
 * a name that the recogniser left out. Tighten would cut that out as silence.
 */
export function wholeWords(
  chunk: Chunk,
  words: readonly TranscriptWord[],
  fillers: readonly TranscriptWord[],
): TranscriptWord[] {
  const starts = [...words, ...fillers].map(({ start }) => start);
  return words.map((word) => {
    const next = Math.min(endOf(chunk), ...starts.filter((start) => start > word.start));
    const { windows } = chunkWithin(chunk, { start: word.end, end: next });
    const silence = windows.findIndex(({ speech }) => speech < SPEECH);
    const spokenSec = (silence < 0 ? windows.length : silence) * WINDOW_SEC;
    return { ...word, end: word.end + Math.max(0, spokenSec - LATE_SEC) };
  });
}
