import { capital } from '../../shared/general/capital.ts';
import { contentWords, isContentWord } from '../../shared/speech/contentWords.ts';
import { leansBack } from '../../shared/speech/opening.ts';
import { plainWord } from '../../shared/speech/sentences.ts';
import { type Phrase, wholePhrases } from '../../shared/titles/wholePhrases.ts';
import type { SaidSentence } from '../highlights/saidSentences.ts';
import { wordTraits } from '../highlights/wordTraits.ts';

/** In letters. A longer title is still better than one that says nothing. */
const TITLE_LENGTH = { good: 60, most: 90 };
const LEAST_WORDS = 3;
/** A phrase that reads worse gives way to the mere topic. */
const LEAST_WORTH = -1.2;
const OPENING_QUESTION = 1.5;
/** Apart from those that choose the clips: a title must not change because other moments are liked. */
const WEIGHTS = {
  superlative: 0.8,
  general: 0.7,
  subject: 0.7,
  you: 0.5,
  figure: 0.3,
  voice: 0.25,
  example: -0.7,
  names: -0.6,
  past: -0.45,
  hedges: -0.45,
  show: -0.5,
  self: -0.25,
  housekeeping: -1.5,
};

/** Words that point at something which the reader of a title hasn't heard. */
const POINTING = /^(?:it|that|this|these|those|them|they|he|she|him|her|his|there|here|stuff)$/;
const BEFORE_NOUN = /^(?:an?|the|my|your|our|their|his|her|of|about|for|with|in|on|some)$/;

/** How well a phrase reads as a title. `said` holds the words of the whole clip. */
function titleWorth({ text, isSentence }: Phrase, sentence: SaidSentence, said: readonly string[]): number {
  const words = text.split(' ');
  const content = contentWords(text);
  const recurring = content.filter((word) => said.indexOf(word) !== said.lastIndexOf(word));
  // Later in a phrase, such a word mostly points at the phrase's own beginning.
  const pointing = words.filter(
    (word, at) => POINTING.test(plainWord(word)) && contentWords(words.slice(0, at).join(' ')).length < 3,
  ).length;
  const traits: Record<string, number | undefined> = {
    ...wordTraits(words),
    subject: sentence.traits.subject,
    voice: sentence.traits.voice,
  };
  return (
    Object.entries(WEIGHTS).reduce((sum, [trait, weight]) => sum + weight * (traits[trait] ?? 0), 0) +
    ([-2, -0.6][content.length] ?? 0) +
    Math.min(2, recurring.length) * 0.2 -
    (isSentence ? 0 : 0.3) -
    (leansBack(words) ? 1.2 : 0) -
    pointing * 0.4 -
    Math.max(0, text.length - TITLE_LENGTH.good) / 20
  );
}

/** What is talked about, as the one or two things that are named most: "Small teams and meetings". */
function topicOf(sentences: readonly SaidSentence[], said: readonly string[]): string {
  const things = sentences.flatMap(({ text }) =>
    text.split(/[.,;:?!…"“”]+/).flatMap((clause) => {
      const words = clause.trim().split(' ');
      return words.flatMap((word, at) => {
        const after = words.slice(at + 1, at + 3);
        const length = after.findIndex(
          (next, place) => !isContentWord(plainWord(next)) || (place > 0 && /(?:ed|ing|ly)$/.test(next)),
        );
        return BEFORE_NOUN.test(plainWord(word))
          ? after.slice(0, length < 0 ? 2 : length).join(' ') || []
          : [];
      });
    }),
  );
  const mentions = (thing: string): number =>
    said.filter((word) => contentWords(thing).includes(word)).length;
  const [first = said[0] ?? '', ...rest] = things.sort((a, b) => mentions(b) - mentions(a));
  const second = rest.find(
    (thing) => !contentWords(thing).some((word) => contentWords(first).includes(word)),
  );
  return capital(second ? `${first} and ${second}` : first);
}

/**
 * The opening question if it reads well, else the strongest whole phrase; never one that is broken off. Empty when
 * nothing is said.
 */
export function titleFor(sentences: readonly SaidSentence[]): string {
  const said = sentences.flatMap(({ text }) => contentWords(text));
  const [best] = sentences
    .flatMap((sentence, at) =>
      wholePhrases(sentence.text, sentence.question)
        .filter(({ text }) => text.length <= TITLE_LENGTH.most)
        .map((phrase) => ({
          text: phrase.text,
          worth:
            titleWorth(phrase, sentence, said) +
            (at === 0 && sentence.question ? OPENING_QUESTION : 0) -
            (phrase.text.split(' ').length < LEAST_WORDS ? 2 : 0),
        })),
    )
    .sort((a, b) => b.worth - a.worth);
  if (best && best.worth >= LEAST_WORTH) return best.text;
  // Of a single short sentence there is no more to tell than itself.
  return (sentences.length === 1 && best?.text) || topicOf(sentences, said) || (best?.text ?? '');
}
