import type { Span } from '../../shared/records/time.ts';
import type { TranscriptWord } from '../../shared/records/words.ts';
import { findSentences, plainWord } from '../../shared/speech/sentences.ts';

export interface SpokenSentence extends Span {
  words: readonly TranscriptWord[];
  /** As it stands in the transcript. */
  text: string;
  /** Its words without capitals and marks. */
  plain: readonly string[];
  /** One that waits for an answer: not "…, right?". */
  question: boolean;
  speaker: number | undefined;
}

/** So few words of somebody else ("Yeah.", "Right, right.") don't end a turn. */
const ASIDE_WORDS = 4;

/** Whether the second sentence takes the floor from whoever said the first. */
export const takesOver = (
  { speaker }: Pick<SpokenSentence, 'speaker'>,
  next: Pick<SpokenSentence, 'speaker' | 'words'>,
): boolean => next.speaker !== speaker && next.words.length > ASIDE_WORDS;

/** Whoever is asked begins to speak within so many sentences: a host may go on talking before the guest does. */
const ANSWER_WITHIN = 4;

/** How many sentences lie between this one and the next speaker's, or -1 where its own speaker goes on. */
export const untilNextSpeaker = (
  sentences: readonly Pick<SpokenSentence, 'speaker' | 'words'>[],
  at: number,
): number =>
  sentences.slice(at + 1, at + 1 + ANSWER_WITHIN).findIndex((next) => takesOver(sentences[at]!, next));

export const spokenSentences = (words: readonly TranscriptWord[]): SpokenSentence[] =>
  findSentences(words).map(({ from, to, question }) => {
    const said = words.slice(from, to);
    const text = said.map((word) => word.text).join(' ');
    return {
      start: said[0]!.start,
      end: said.at(-1)!.end,
      words: said,
      text,
      plain: said.map((word) => plainWord(word.text)),
      question: question && said.length > 2 && !/, (?:right|you know|okay|yeah|no)\?$/i.test(text),
      speaker: said[said.length >> 1]!.speaker,
    };
  });
