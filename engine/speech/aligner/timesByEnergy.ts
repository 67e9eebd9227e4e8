import type { TranscriptWord } from '../../../shared/records/words.ts';
import { type Chunk, meanPower, WINDOW_SEC } from '../chunks/chunk.ts';

/** A window 20 dB below the chunk's mean is a pause. */
const PAUSE_POWER = 0.01;
/** What it costs, for each window, to count a pause into a word, or to leave loud sound between two words. */
const PAUSE_IN_WORD = 0.25;
const SOUND_IN_PAUSE = 0.6;
/** People pause at punctuation. */
const PAUSE_AT_MARK = -1;

const syllables = (word: string): number =>
  Math.max(1, word.match(/[aeiouy]+(?!$)|[aiouy]$|\d/gi)?.length ?? 0);

/**
 * Times for words without an aligner, right to about a syllable: each word gets about its share of the loud sound,
 * and borders go into quiet moments.
 */
export function timesByEnergy({ startSec, windows }: Chunk, words: readonly string[]): TranscriptWord[] {
  const usual = meanPower(windows);
  const quiet = windows.map(({ power, speech }) => power < usual * PAUSE_POWER || speech < 0.1);
  const quietBefore = [0];
  for (const isQuiet of quiet) quietBefore.push(quietBefore.at(-1)! + Number(isQuiet));
  const count = windows.length;
  const timed = (text: string, from: number, to: number) => ({
    text,
    start: startSec + from * WINDOW_SEC,
    end: startSec + to * WINDOW_SEC,
  });
  if (words.length > count)
    return words.map((text, at) =>
      timed(text, (at * count) / words.length, ((at + 1) * count) / words.length),
    );

  const weights = words.map(
    (word) => 1 + 2 * syllables(word) + 0.6 * word.length + (/[.,?!]$/.test(word) ? 3 : 0),
  );
  const share = Math.max(words.length, count - quietBefore[count]!) / weights.reduce((a, b) => a + b, 0);
  // The cheapest way to have placed the words so far by each window, and where the last of them then lies.
  let costs = quietBefore.map((quiets, at) => (at - quiets) * SOUND_IN_PAUSE);
  const places = words.map((word, index) => {
    const expected = weights[index]! * share;
    const next = costs.map(() => Number.POSITIVE_INFINITY);
    const place = costs.map(() => ({ from: 0, to: 0 }));
    for (let to = 1; to <= count; to++) {
      next[to] = next[to - 1]! + (quiet[to - 1] ? 0 : SOUND_IN_PAUSE);
      place[to] = place[to - 1]!;
      const border =
        0.3 * Math.log10((windows[to]?.power ?? 0) / usual + PAUSE_POWER) +
        (quiet[to] && /[.,?!]$/.test(word) ? PAUSE_AT_MARK : 0);
      for (let from = Math.max(0, to - Math.ceil(expected * 3)); from < to; from++) {
        const pauses = (quietBefore[to]! - quietBefore[from]!) * PAUSE_IN_WORD;
        const cost = costs[from]! + 4 * Math.log((to - from) / expected) ** 2 + pauses + border;
        if (cost < next[to]!) [next[to], place[to]] = [cost, { from, to }];
      }
    }
    costs = next;
    return place;
  });
  const found: TranscriptWord[] = [];
  for (let index = words.length - 1, before = count; index >= 0; index--) {
    const { from, to } = places[index]![before]!;
    found.unshift(timed(words[index]!, from, to));
    before = from;
  }
  return found;
}
