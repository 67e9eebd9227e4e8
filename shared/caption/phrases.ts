import type { CaptionPhrase, CaptionPhraseWord } from '../records/overlays.ts';
import { middleOf, type Span, secondsBetween } from '../records/time.ts';
import { anchorCaptions, type OnsetEnvelope, withoutGaps } from './onsets.ts';
import { markAfter, type Punctuated } from './punctuation.ts';

const PHRASE_MIN_WORDS = 3;
const PHRASE_MAX_WORDS = 6;
const PHRASE_MAX_SECONDS = 3.5;
/** A longer silence after a word may close a phrase. */
const MAX_GAP = 0.5;
/** A shorter sentence shares its line with the next: nobody could read it alone. */
const READABLE_SECONDS = 0.8;

interface PhraseOptions {
  /** A fixed number of words for each phrase; absent or 0 groups by sense. */
  wordsPerCaption?: number;
}

export interface WordToCaption extends Pick<CaptionPhraseWord, 'text' | 'start' | 'end'>, Punctuated {
  /**
   * When it is said in its recording. Lines end by these times: where pauses are cut out, the words' own would run one
   * sentence into the next, and the export, which Tighten shortens, would break its lines elsewhere than the stage.
   */
  sourceTimes?: Span;
}

const saidAt = (word: WordToCaption): Span => word.sourceTimes ?? word;
const pauseBetween = (word: WordToCaption, next: WordToCaption): number =>
  secondsBetween(saidAt(word).end, saidAt(next).start);

/** Whether the cut goes on in another place of the recording: back, or further on than a line may last. */
const jumps = (word: WordToCaption, next: WordToCaption): boolean =>
  !!(word.sourceTimes && next.sourceTimes) &&
  (next.sourceTimes.start < word.sourceTimes.start || pauseBetween(word, next) >= PHRASE_MAX_SECONDS);

/** No line joins what is said in two places. */
function byPlace(words: readonly WordToCaption[]): WordToCaption[][] {
  const places: WordToCaption[][] = [];
  words.forEach((word, at) => {
    if (at === 0 || jumps(words[at - 1]!, word)) places.push([]);
    places.at(-1)!.push(word);
  });
  return places;
}

const markOf = ({ text, punctuation }: WordToCaption): string => punctuation ?? markAfter(text);

/** The last words of a sentence would else begin the line of the next one. */
function bySentence(words: readonly WordToCaption[]): WordToCaption[][] {
  const sentences: WordToCaption[][] = [[]];
  words.forEach((word, at) => {
    const sentence = sentences.at(-1)!;
    sentence.push(word);
    const next = words[at + 1];
    if (!next || !/[.!?…]/.test(markOf(word))) return;
    const lasts = secondsBetween(saidAt(sentence[0]!).start, saidAt(next).start);
    if (sentence.length >= PHRASE_MIN_WORDS || lasts >= READABLE_SECONDS) sentences.push([]);
  });
  return sentences;
}

function bySense(words: readonly WordToCaption[]): WordToCaption[][] {
  const groups: WordToCaption[][] = [];
  let group: WordToCaption[] = [];
  words.forEach((word, at) => {
    group.push(word);
    const next = words[at + 1];
    const rests = !next || pauseBetween(word, next) > MAX_GAP;
    const complete =
      group.length >= PHRASE_MAX_WORDS ||
      secondsBetween(saidAt(group[0]!).start, saidAt(word).end) >= PHRASE_MAX_SECONDS ||
      (group.length >= PHRASE_MIN_WORDS && (rests || markOf(word) !== ''));
    if (!complete) return;
    groups.push(group);
    group = [];
  });
  const last = groups.at(-1);
  if (last) last.push(...group);
  else if (group.length > 0) groups.push(group);
  return groups;
}

const inRunsOf = (words: readonly WordToCaption[], count: number): WordToCaption[][] =>
  Array.from({ length: Math.ceil(words.length / count) }, (_, run) =>
    words.slice(run * count, (run + 1) * count),
  );

/** Words, in time order, as the lines of captions in which they are shown. */
export function groupPhrases(
  words: readonly WordToCaption[],
  { wordsPerCaption = 0 }: PhraseOptions = {},
): CaptionPhrase[] {
  const count = Math.floor(wordsPerCaption);
  const groups = count >= 1 ? inRunsOf(words, count) : byPlace(words).flatMap(bySentence).flatMap(bySense);
  return withoutGaps(
    groups.map((group) => ({
      text: group
        .map(({ text }) => text)
        .join(' ')
        .trim(),
      start: group[0]!.start,
      end: group.at(-1)!.end,
      words: group.map(({ text, start, end }) => ({ text, start, end })),
    })),
  );
}

/**
 * The phrases of a timeline's words, each word lit when it is heard to begin. At each of the ascending `breaksSec`
 * another recording or a clip begins: no phrase takes words from both sides of one, or shows on the other side.
 */
export function captionPhrases(
  words: readonly WordToCaption[],
  wordsPerCaption?: number,
  envelope?: OnsetEnvelope | null,
  breaksSec: readonly number[] = [],
): CaptionPhrase[] {
  return [-Infinity, ...breaksSec].flatMap((from, index) => {
    const until = breaksSec[index] ?? Infinity;
    // By the word's middle: its edges and the breaks are rounded apart.
    const spoken = words.filter((word) => from <= middleOf(word) && middleOf(word) < until);
    const grouped = groupPhrases(spoken, { wordsPerCaption });
    const phrases = envelope ? anchorCaptions(grouped, envelope, undefined, Math.max(0, from)) : grouped;
    return phrases.map((phrase) => (phrase.start < from ? { ...phrase, start: from } : phrase));
  });
}

/** The seconds of a cut at which it goes from one recording to another. */
export const recordingChanges = <Piece extends { at: number }>(
  pieces: readonly Piece[],
  recordingOf: (piece: Piece) => unknown,
): number[] =>
  pieces.flatMap((piece, index) =>
    index > 0 && recordingOf(piece) !== recordingOf(pieces[index - 1]!) ? piece.at : [],
  );
