import type { Cues } from '../../shared/records/speech.ts';
import type { TranscriptWord } from '../../shared/records/words.ts';
import { wordSet } from '../../shared/speech/contentWords.ts';
import { findSentences, plainWord } from '../../shared/speech/sentences.ts';
import { isHousekeeping } from '../highlights/wordTraits.ts';

/** The least time between two zooms; more frequent ones lose their effect. */
const APART_SEC = 15;

/** Words of strong claims and of feeling. */
const STRIKING =
  wordSet(`never always nobody everybody everyone nothing everything secret mistake mistakes worst best biggest
    greatest hardest smartest wrong truth reason impossible crazy insane incredible unbelievable amazing shocking
    strange surprising myth lie lied lies nobody's guaranteed literally completely changed important only
  love loved hate hated cry cried crying afraid scared fear terrified angry pain painful hurt proud
    ashamed embarrassed lonely happy sad sorry forgive forgave died death dying dead lost losing failed failure heart
    heartbroken joy laughed tears miss missed dream dreams hope desperate alone worried panic`);

const FIGURE =
  /\d|^(?:ten|eleven|twelve|\w+teen|(?:twen|thir|for|fif|six|seven|eigh|nine)ty(?:-\w+)?|hundreds?|thousands?|[mb]illions?|percent|dollars|half|twice)$/;
const isFigure = (plain: string): boolean => FIGURE.test(plain) && !/^(?:19|20)\d\d$/.test(plain);

/** A figure alone is not worth a zoom. */
const strengthOf = (word: string): number => (STRIKING.has(word) ? 1 : Number(isFigure(word)) / 2);

/** The key word of each of the strongest sentences. Of two that are too close, the stronger wins. */
export function findMoments(words: readonly TranscriptWord[]): Cues['moments'] {
  const strong = findSentences(words)
    .map(({ from, to }) => {
      const plain = words.slice(from, to).map(({ text }) => plainWord(text));
      const strengths = plain.map(strengthOf);
      const strength = isHousekeeping(plain.join(' ')) ? 0 : strengths.reduce((a, b) => a + b, 0);
      return { at: from + strengths.indexOf(Math.max(...strengths)), strength };
    })
    .filter(({ strength }) => strength >= 1)
    .sort((a, b) => b.strength - a.strength);
  const taken: number[] = [];
  for (const { at } of strong) {
    const { start } = words[at]!;
    if (taken.every((other) => Math.abs(words[other]!.start - start) >= APART_SEC)) taken.push(at);
  }
  return taken.sort((a, b) => a - b).map((at) => ({ at }));
}
