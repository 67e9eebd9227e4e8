import { isFiller } from '../cuts/wordKeys.ts';
import { capital } from '../general/capital.ts';
import { wordSet } from '../speech/contentWords.ts';
import { runUp } from '../speech/opening.ts';
import { plainWord } from '../speech/sentences.ts';

export interface Phrase {
  /** As one writes a title: with a capital, without a full stop. */
  text: string;
  /** False for a clause out of a longer sentence. */
  isSentence: boolean;
}

const ASIDES =
  /(?:^|,) ?(?:you know|i mean|like|i guess|i think|basically|actually|honestly|obviously|of course|kind of|sort of|right)(?:,|[.?]?$)/gi;
const STUTTER = /\b((?:[\w']+ ){0,2}[\w']+),? \1(?![\w'])/gi;
/** What only announces the statement that follows. */
const ANNOUNCEMENT =
  /^(?:because|then|(?:i|we) (?:\w+ly |just |also |do )?(?:think|believe|guess|feel like|would say|realized|learned|found)(?: that)?(?= (?:i|you|we|the|most|people|every\w*|no\w*|an?|if|when|there|it)\b)|(?:the (?:thing|point|truth|reality) is|it turns out)(?:,| that))[, ]+/i;
/** Where one statement ends and another begins. */
const JOINT =
  /[;:] |,? (?:but|because) (?!of )|, (?:and|so) | (?:and|so) (?=(?:i|you|we|they|it|then|that's)\b)|, (?=which )/i;

const SUBJECT =
  wordSet(`i you we they he she it there nobody everybody everyone people most every no the a an your my our
  what why how never don't always`);
const VERB =
  /^(?:is|are|was|were|am|has|have|had|do|does|did|can|cannot|could|will|would|should|must|needs?|wants?|makes?|means|takes|gets?|matters?|comes?|\w+n't|\w+'(?:re|ve|ll|d|m)|(?:it|that|there|what|here)'s)$/;
/** A clause that begins so needs another one. */
const DEPENDENT = wordSet(
  'if when whenever while although though unless until since once after before as whether even',
);
const FRAGMENT = wordSet(
  'which who whose where or and of to for with from in on at by than like just not also especially is was',
);
/** No whole phrase ends on these. */
const OPEN_END =
  wordSet(`a an the my your his its our their of to with from for at into and or but because if when while than as i
  we they he she very really is are was were am i'm we're they're you're it's that's there's so like just which who what
  where how think said say says mean means called`);

/** Without what belongs to speaking and not to reading: fillers, asides, stutters, quotation marks. */
const tidy = (sentence: string): string =>
  sentence
    .split(' ')
    .filter((word) => !isFiller(word))
    .join(' ')
    .replace(/["“”„«»]|(?<![\p{L}\p{N}])['‘’]|(?<=[^s])['’](?![\p{L}])/gu, '')
    .replace(ASIDES, ' ')
    .replace(/ +/g, ' ')
    .replace(STUTTER, '$1')
    .trim();

function withoutRunUp(clause: string): string[] {
  const words = clause.trim().split(' ');
  const rest = words.slice(runUp(words)).join(' ');
  return ANNOUNCEMENT.test(rest) ? withoutRunUp(rest.replace(ANNOUNCEMENT, '')) : rest.split(' ');
}

function isWhole(words: readonly string[], isSentence: boolean, question: boolean): boolean {
  const plain = words.map(plainWord);
  const first = plain[0]!.replace(/'(?!t).*/, '');
  if (question)
    return (
      !OPEN_END.has(plain.at(-1)!) ||
      /^(?:to|with|from|for|at|of|is|are|like|mean|think|say)$/.test(plain.at(-1)!)
    );
  if (OPEN_END.has(plain.at(-1)!) || FRAGMENT.has(first)) return false;
  if (DEPENDENT.has(first)) return words.slice(2, -2).some((word) => word.endsWith(','));
  const hasVerb =
    plain.slice(0, -1).some((word) => VERB.test(word)) ||
    /^(?:i|you|we|they|he|she|nobody|people)$/.test(first);
  return isSentence || (hasVerb && (SUBJECT.has(first) || VERB.test(plain[1] ?? '')));
}

/** What can be read alone in a spoken sentence: all of it, and those of its clauses that are statements themselves. */
export function wholePhrases(sentence: string, question: boolean): Phrase[] {
  const text = tidy(sentence);
  // Half a question is none, and half of "if this, then that" says something else.
  const clauses = question || /\bif\b/i.test(text) ? [] : text.split(JOINT);
  return [text, ...(clauses.length > 1 ? clauses : [])].flatMap((clause, index) => {
    const words = withoutRunUp(clause.replace(/[\s.,;:?!]+$/, ''));
    const isBroken = /…|\.\.|--|—|-$/.test(clause);
    if (isBroken || !isWhole(words, index === 0, question)) return [];
    return { text: capital(words.join(' ')) + (question ? '?' : ''), isSentence: index === 0 };
  });
}
