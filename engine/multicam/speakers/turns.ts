import type { Span } from '../../../shared/records/time.ts';
import type { TranscriptWord } from '../../../shared/records/words.ts';

/** Words in a row by one speaker. */
export interface Turn extends Span {
  speaker: number;
  words: TranscriptWord[];
}

/** A new turn also begins after a pause of `pauseSec`, and once the last one is `longestSec` long. */
export function turnsOf(
  words: readonly TranscriptWord[],
  pauseSec: number,
  longestSec = Number.POSITIVE_INFINITY,
): Turn[] {
  const turns: Turn[] = [];
  for (const word of words) {
    const { start, end, speaker = 0 } = word;
    const turn = turns.at(-1);
    if (turn?.speaker === speaker && start - turn.end < pauseSec && turn.end - turn.start < longestSec) {
      turn.end = Math.max(turn.end, end);
      turn.words.push(word);
    } else turns.push({ start, end, speaker, words: [word] });
  }
  return turns;
}

/** Pieces of about a second: long enough for a steady level, short enough to be one person's. */
export const phrasesOf = (words: readonly TranscriptWord[]): Turn[] => turnsOf(words, 0.15, 1);

export const startingIn = <T extends Span>(items: readonly T[], { start, end }: Span): T[] =>
  items.filter((item) => item.start >= start && item.start < end);

export const speakersOf = (turns: readonly Turn[]): number[] =>
  [...new Set(turns.map(({ speaker }) => speaker))].sort((a, b) => a - b);

export const spokenBy = (turns: readonly Turn[], speaker: number): Turn[] =>
  turns.filter((turn) => turn.speaker === speaker);
