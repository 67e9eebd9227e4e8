import { isFiller } from '../../shared/cuts/wordKeys.ts';
import type { TranscriptWord } from '../../shared/records/words.ts';
import type { Alignment } from './aligner/createAligner.ts';
import { type Chunk, chunkWithin, meanPower, speechSec } from './chunks/chunk.ts';

/** A shorter one is the drawn-out end of a word, a longer one is talk or laughter. */
const SHORTEST_SEC = 0.2;
const LONGEST_SEC = 1.5;
/** What is 17 dB below the rest is a breath or somebody in the background. */
const LEAST_POWER = 0.02;

/** Those of the aligner's fillers that somebody really says, and that the recogniser hasn't written already. */
export function trueFillers(chunk: Chunk, { words, fillers }: Alignment): TranscriptWord[] {
  // The aligner takes a long "uuuh" for several.
  const whole: TranscriptWord[] = [];
  for (const filler of fillers) {
    const last = whole.at(-1);
    if (last?.text === 'uh' && filler.start - last.end < 0.005)
      whole.splice(-1, 1, { ...filler, start: last.start });
    else whole.push(filler);
  }
  const written = words.filter(({ text }) => isFiller(text));
  const usual = meanPower(chunk.windows);
  return whole.filter((filler) => {
    const length = filler.end - filler.start;
    const sound = chunkWithin(chunk, filler);
    return (
      length > SHORTEST_SEC - 0.005 &&
      length <= LONGEST_SEC &&
      speechSec(sound) >= length / 3 &&
      meanPower(sound.windows) >= usual * LEAST_POWER &&
      !written.some(({ start, end }) => start - filler.end < 0.05 && filler.start - end < 0.05)
    );
  });
}
