import { isFiller } from '../../shared/cuts/wordKeys.ts';
import { clamp } from '../../shared/general/clamp.ts';
import type { Span } from '../../shared/records/time.ts';
import { lengthOf } from '../../shared/records/time.ts';
import type { TranscriptWord } from '../../shared/records/words.ts';
import { findSentences, plainWord } from '../../shared/speech/sentences.ts';
import { closenessToSubject } from './closenessToSubject.ts';
import type { Loudness } from './loudness.ts';
import { type Traits, worthOf } from './traits.ts';
import { wordTraits } from './wordTraits.ts';

interface Spoken extends Span {
  words: readonly TranscriptWord[];
  /** As it stands in the transcript. */
  text: string;
  /** One that waits for an answer: not "…, right?". */
  question: boolean;
  speaker: number | undefined;
}

export interface SaidSentence extends Spoken {
  traits: Traits;
  /** How much it makes one want to go on listening: about -1 to 2, and 0 for an ordinary one. */
  worth: number;
}

/** So few words of somebody else ("Yeah.", "Right, right.") don't end a turn. */
const ASIDE_WORDS = 4;
const TURN_WORDS = { short: 20, long: 200 };
/** So many decibels above the speaker's usual level, a voice begins to be raised, and is fully. */
const RAISED_DB = { from: 1, to: 4 };
/** In a shorter recording the end is as good as the beginning. */
const TIRING_SEC = 600;

const sum = (values: readonly number[]): number => values.reduce((a, b) => a + b, 0);

function spokenSentences(words: readonly TranscriptWord[]): Spoken[] {
  return findSentences(words).map(({ from, to, question }) => {
    const said = words.slice(from, to);
    const text = said.map((word) => word.text).join(' ');
    return {
      start: said[0]!.start,
      end: said.at(-1)!.end,
      words: said,
      text,
      question: question && said.length > 2 && !/, (?:right|you know|okay|yeah|no)\?$/i.test(text),
      speaker: said[said.length >> 1]!.speaker,
    };
  });
}

/** For each sentence, how many words its speaker says in that turn. */
function turnLengths(sentences: readonly Spoken[]): number[] {
  let turn = { speaker: sentences[0]?.speaker, words: 0 };
  const turns = sentences.map(({ speaker, words }) => {
    if (speaker !== turn.speaker) {
      if (words.length <= ASIDE_WORDS) return { words: words.length };
      turn = { speaker, words: 0 };
    }
    turn.words += words.length;
    return turn;
  });
  return turns.map(({ words }) => words);
}

/** How much each speaker says, and how loud they usually are: one may sit closer to the microphone. */
function speakersOf(sentences: readonly Spoken[], levels: readonly number[]) {
  return new Map(
    [...new Set(sentences.map(({ speaker }) => speaker))].map((speaker) => {
      const isOwn = (_: unknown, at: number): boolean => sentences[at]!.speaker === speaker;
      const own = levels.filter(isOwn).sort((a, b) => a - b);
      return [speaker, { seconds: sum(sentences.filter(isOwn).map(lengthOf)), level: own[own.length >> 1]! }];
    }),
  );
}

/** The traits that come from a sentence's place in the recording. */
function settingOf(sentences: readonly Spoken[], loudness: Loudness | null): Traits[] {
  const levels = sentences.map((sentence) => loudness?.over(sentence) ?? 0);
  const speakers = speakersOf(sentences, levels);
  const most = Math.max(...[...speakers.values()].map(({ seconds }) => seconds)) || 1;
  const turns = turnLengths(sentences);
  const subject = closenessToSubject(sentences.map(({ text }) => text));
  const whole = { start: sentences[0]?.start ?? 0, end: sentences.at(-1)?.end ?? 0 };
  return sentences.map(({ start, speaker }, at) => {
    const own = speakers.get(speaker)!;
    const place = (start - whole.start) / (lengthOf(whole) || 1);
    return {
      mainSpeaker: own.seconds / most,
      longTurn: clamp(
        Math.log(turns[at]! / TURN_WORDS.short) / Math.log(TURN_WORDS.long / TURN_WORDS.short),
        0,
        1,
      ),
      subject: subject[at]!,
      voice: clamp((levels[at]! - own.level - RAISED_DB.from) / (RAISED_DB.to - RAISED_DB.from), 0, 1),
      late:
        (0.45 * place + 0.55 * clamp((place - 0.85) / 0.07, 0, 1)) *
        Math.min(1, lengthOf(whole) / TIRING_SEC),
    };
  });
}

/** 1 for the first sentence of an answer, less for the second; half when people answer themselves. */
function answerStrength(sentences: readonly Spoken[], at: number): number {
  const { question, speaker } = sentences[at]!;
  const back = [1, 2].find((steps) => sentences[at - steps]?.question);
  if (question || !back) return 0;
  return (speaker !== undefined && sentences[at - back]!.speaker === speaker ? 0.5 : 1) / back;
}

/** The transcript's sentences with what speaks for and against each of them. */
export function saidSentences(
  words: readonly TranscriptWord[],
  niche: ReadonlySet<string>,
  loudness: Loudness | null,
): SaidSentence[] {
  const sentences = spokenSentences(words);
  const settings = settingOf(sentences, loudness);
  // Every recording has a main speaker and a subject: they rank its sentences, but don't make it a better one.
  const usual =
    sum(sentences.map((sentence, at) => worthOf(settings[at]!) * lengthOf(sentence))) /
    (sum(sentences.map(lengthOf)) || 1);
  return sentences.map((sentence, at) => {
    const written = sentence.words.map(({ text }) => text);
    const traits: Traits = {
      ...wordTraits(written),
      ...settings[at],
      answer: written.every(isFiller) ? 0 : answerStrength(sentences, at),
      niche: Number(written.some((word) => niche.has(plainWord(word)))),
    };
    return { ...sentence, traits, worth: worthOf(traits) - usual };
  });
}
