import { withMark } from '../../../shared/caption/punctuation.ts';
import { secondsBetween } from '../../../shared/records/time.ts';
import type { TranscriptWord } from '../../../shared/records/words.ts';

const PAUSE = 0.9;
const MAX_WORDS = 60;

const DECIMAL = /\d[.,]\d*$/;
/** "Mr.", "Dr." */
const ABBREVIATION = /^\p{Lu}\p{L}{0,2}\.$/u;
const SENTENCE_END = /[\p{L}\p{N}]{2}[.!?]["')\]]?$/u;

/** Words by their index in the transcript, both ends included. */
export interface WordRun {
  first: number;
  last: number;
}

export interface TranscriptParagraph extends WordRun {
  start: number;
}

export interface SpeakerChip {
  turnId: string;
  label: string;
  color: string;
  /** It is not certain who speaks. */
  low: boolean;
}

export type SpeakerOf = (index: number) => SpeakerChip | null | undefined;

export function endsSentence(text: string): boolean {
  const word = text.trim();
  return SENTENCE_END.test(word) && !DECIMAL.test(word) && !ABBREVIATION.test(word);
}

/** A new paragraph begins after a sentence, a pause or many words, and wherever `breakKey` changes. */
export function groupParagraphs(
  words: readonly TranscriptWord[],
  breakKey?: (index: number) => unknown,
): TranscriptParagraph[] {
  const paragraphs: TranscriptParagraph[] = [];
  words.forEach(({ start }, index) => {
    const open = paragraphs.at(-1);
    const previous = words[index - 1]!;
    const goesOn =
      open &&
      !endsSentence(withMark(previous).text) &&
      secondsBetween(previous.end, start) < PAUSE &&
      index - open.first < MAX_WORDS &&
      breakKey?.(index) === breakKey?.(index - 1);
    if (goesOn) open.last = index;
    else paragraphs.push({ start, first: index, last: index });
  });
  return paragraphs;
}

/** A chip for each paragraph in which another turn begins. */
export function speakerChips(paragraphs: readonly WordRun[], speakerOf: SpeakerOf): (SpeakerChip | null)[] {
  let lastTurnId: string | undefined;
  return paragraphs.map(({ first }) => {
    const chip = speakerOf(first);
    if (!chip || chip.turnId === lastTurnId) return null;
    lastTurnId = chip.turnId;
    return chip;
  });
}

/** Word indexes; −1 stands for none. */
export interface WordMarks {
  selFrom: number;
  selTo: number;
  cursor: number;
  editing: number;
}

/** The marks that fall into a run of words, so that the other runs needn't be drawn again. */
export function paraSlice(
  { first, last }: WordRun,
  { selFrom, selTo, cursor, editing }: WordMarks,
): WordMarks {
  const inside = (index: number) => (index >= first && index <= last ? index : -1);
  const overlaps = selFrom <= last && selTo >= first;
  return {
    selFrom: overlaps ? Math.max(first, selFrom) : -1,
    selTo: overlaps ? Math.min(last, selTo) : -1,
    cursor: inside(cursor),
    editing: inside(editing),
  };
}

export const silenceLabel = (gapSec: number): string =>
  `[${gapSec >= 2 ? 'Silence' : 'Pause'} ${gapSec.toFixed(1)}s]`;

export function stamp(sec: number): string {
  const whole = Math.floor(Math.max(0, sec));
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`;
}
