import { cuttableFloor } from '../../shared/cuts/tighten.ts';
import type { TranscriptWord } from '../../shared/records/words.ts';
import { type Chunk, chunkWithin, SPEECH, WINDOW_SEC } from './chunks/chunk.ts';

/** Tighten keeps a little after each word, and the detector hears speech end late. Without this, pauses would stay. */
const SPARE_SEC = 0.15;

/**
 * The words, of which those before a silence that can be cut get the speech that goes on after them without a pause and
 * is no word of its own: a drawn-out end, or a name that the recogniser left out. It would be cut out with the silence.
 * All others keep their own times: without the short pauses between two people's words, Multi-cam hears a third person.
 */
export function wholeWords(
  chunk: Chunk,
  words: readonly TranscriptWord[],
  fillers: readonly TranscriptWord[],
): TranscriptWord[] {
  return words.map((word, index) => {
    const next = words[index + 1]?.start ?? Number.POSITIVE_INFINITY;
    if (next - word.end <= cuttableFloor()) return word;
    const filler = fillers.find(({ start }) => start > word.start);
    const { windows } = chunkWithin(chunk, { start: word.end, end: Math.min(next, filler?.start ?? next) });
    const silence = windows.findIndex(({ speech }) => speech < SPEECH);
    const spokenSec = (silence < 0 ? windows.length : silence) * WINDOW_SEC;
    return { ...word, end: word.end + Math.max(0, spokenSec - SPARE_SEC) };
  });
}
