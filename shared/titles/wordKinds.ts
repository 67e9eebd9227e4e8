import { wordSet } from '../speech/contentWords.ts';
import { ADJECTIVES, PARTICIPLES, PAST, VERBS } from './wordLists.ts';

/**
 * What a word does in its sentence, as one letter, so that a phrase's grammar is read by regular expressions:
 * D article or number, A adjective, N noun, S subject ("we"), Z subject with helper ("we're"), O object ("them"),
 * X helper ("can"), V verb, E verb in "-ed", G verb in "-ing", R adverb, P preposition, T "to" before a verb,
 * C "and", J "because", W "how", Y "what's".
 */
export type WordKind =
  'D' | 'A' | 'N' | 'S' | 'Z' | 'O' | 'X' | 'V' | 'E' | 'G' | 'R' | 'P' | 'T' | 'C' | 'J' | 'W' | 'Y';

const CLOSED: Partial<Record<WordKind, string>> = {
  D: `a an the my your his its our their this these those every each some any no both all half several many much few
    little another such whose one two three four five six seven eight nine ten twelve twenty hundred thousand million`,
  S: 'i you we they he she it',
  O: 'me him us them myself yourself himself herself itself ourselves themselves yourselves',
  X: `is are was were am be been being have has had do does did can could will would shall should must may might cannot
    gonna gotta ain't`,
  R: `not never always often sometimes just very too still already even ever almost maybe perhaps soon later now then
    again also only quite rather away together anymore anyway today tomorrow yesterday here there everywhere forever
    enough twice once ahead apart instead back home so well yet far longer tonight somehow else`,
  P: `of to in on at for with by from into onto about over under after before during without within through between
    against among across behind beyond near around along toward towards off up down out inside outside per than like as
    upon despite except`,
  C: 'and or nor & plus',
  J: `but because if when while whenever although though unless until since whereas whether cause 'cause which that`,
  W: 'what how why who where whom',
  N: `people everyone everybody nobody someone somebody anyone anybody everything nothing something anything thing things
    kids children men women today's`,
};

const NOUNS_IN_ING =
  /^(?:morning|evening|king|ring|string|spring|wing|building|wedding|ceiling|meeting|during|sibling|pudding)$/;
const PLAIN_ED = /^(?:need|feed|speed|seed|bed|red|shed|weed|greed|deed|indeed|hundred)$/;
const HARDLY_PLURAL = /(?:ss|us|is|ness)$/;

const KINDS: ReadonlyMap<string, WordKind> = new Map(
  Object.entries(CLOSED).flatMap(([kind, words]) =>
    [...wordSet(words)].map((word) => [word, kind as WordKind] as const),
  ),
);

export const isPlural = (word: string): boolean =>
  /^(?:people|children|men|women|kids|bees|feet|teeth|police)$/.test(word) ||
  (/s$/.test(word) && !HARDLY_PLURAL.test(word));

/** The form that a dictionary lists: "carries" → "carry". */
const isFormOf = (word: string, endings: RegExp): boolean => {
  const stem = word.replace(endings, '');
  return (
    stem !== word &&
    [stem, `${stem}e`, stem.replace(/i$/, 'y'), stem.replace(/(.)\1$/, '$1')].some((one) => VERBS.has(one))
  );
};

export const isPlainVerb = (word: string): boolean => VERBS.has(word);
const isPresent = (word: string): boolean => isFormOf(word, /e?s$/) || isFormOf(word, /s$/);
/** Whether a word that was taken for a noun may be its subject's verb. */
export const mayBeVerb = (word: string): boolean => isPlainVerb(word) || isPresent(word);

function kindBySight(word: string): WordKind {
  const listed = KINDS.get(word);
  if (listed) return listed;
  if (
    /^(?:i|you|we|they|he|she|it|that|this|there|here|everyone|everybody|nobody|someone|people)'(?:m|re|ve|ll|d|s)$/.test(
      word,
    )
  )
    return 'Z';
  if (/^(?:what|how|why|who|where|when)'(?:s|re|d|ll)$/.test(word)) return 'Y';
  if (/n't$/.test(word)) return 'X';
  if (/^[\d$€£]/.test(word) || /'s$|s'$/.test(word)) return 'D';
  if (PAST.has(word)) return 'V';
  if (PARTICIPLES.has(word)) return 'E';
  if (ADJECTIVES.has(word) || /...(?:ful|ous|ive|able|ible|ical|less|iest|ier)$/.test(word)) return 'A';
  if (
    /..ly$/.test(word) &&
    !/^(?:family|july|italy|reply|supply|bully|belly|jelly|ally|butterfly)$/.test(word)
  )
    return 'R';
  if (/...ing$/.test(word) && !NOUNS_IN_ING.test(word)) return 'G';
  if (/..ed$/.test(word) && !PLAIN_ED.test(word)) return 'E';
  return 'N';
}

/** "That" joins clauses ("the fish that smells"), points ("that fish") or stands for something ("that is it"). */
function kindOfThat(before: string, kindBefore: string, next: WordKind | undefined): WordKind {
  if (!next || next === 'P') return 'O';
  if (kindBefore === 'N') return 'J';
  if ('SDZ'.includes(next)) return 'J';
  if ('XV'.includes(next)) return kindBefore === '' || 'CJ'.includes(kindBefore) ? 'S' : 'J';
  return /^(?:think|know|say|said|says|believe|realized?|means?|learn(?:ed)?|found|feel|hear|hope|show|shows|is|was|so|sure)$/.test(
    before,
  )
    ? 'J'
    : 'D';
}

/** Whether a word that can be both is a verb here. */
function isVerbHere(
  word: string,
  before: string,
  kindBefore: string,
  next: WordKind | undefined,
  hasVerb: boolean,
): boolean {
  const plain = isPlainVerb(word);
  switch (kindBefore) {
    case 'D':
    case 'A':
    case 'P':
    case 'E':
      return false;
    case 'T':
    case 'S':
    case 'W':
      return true;
    case 'X':
    case 'Z':
      return plain;
    case 'N':
      if (hasVerb || next === 'X' || next === 'Z') return false;
      return plain === isPlural(before);
    case 'J':
      return !plain || (next !== undefined && 'DOS'.includes(next));
    case 'R':
      return next !== 'X';
    case 'O':
      return plain;
    default:
      // An order, or the next in a row of verbs.
      return plain && next !== undefined && 'DOSRPTAGNWJ'.includes(next);
  }
}

/** One letter for each word. */
export function wordKinds(words: readonly { plain: string; pauses: boolean }[]): string {
  const seen = words.map(({ plain }) => kindBySight(plain));
  let kinds = '';
  let hasVerb = false;
  for (const [at, { plain }] of words.entries()) {
    const starts = at === 0 || words[at - 1]!.pauses;
    const [before, kindBefore, next] = [
      words[at - 1]?.plain ?? '',
      starts ? '' : kinds[at - 1]!,
      seen[at + 1],
    ];
    if (starts || 'CJ'.includes(kindBefore)) hasVerb = false;
    let kind = seen[at]!;
    const nextWord = words[at + 1]?.plain ?? '';
    if (plain === 'that') kind = kindOfThat(before, kindBefore, next);
    else if (plain === 'to') kind = isPlainVerb(nextWord) || nextWord === 'be' ? 'T' : 'P';
    else if (plain === 'her') kind = next && 'NAG'.includes(next) ? 'D' : 'O';
    else if (plain === 'there') kind = next === 'X' ? 'S' : 'R';
    else if (
      /^(?:this|these|those|one|some|most|many|both|all)$/.test(plain) &&
      (!next || 'XVZ'.includes(next))
    )
      kind = 'S';
    else if (plain === 'like' && /[SXR]/.test(kindBefore) && !/^(?:is|are|was|were|be)$/.test(before))
      kind = 'V';
    else if ((kind === 'N' || kind === 'A') && mayBeVerb(plain))
      kind = isVerbHere(plain, before, kindBefore, next, hasVerb) ? 'V' : kind;
    else if (kind === 'X' && /^(?:have|has|had|do|does|did)$/.test(plain) && next && 'DNAOP'.includes(next))
      kind = 'V';
    if ('XVZ'.includes(kind) || (kind === 'E' && 'SN'.includes(kindBefore))) hasVerb = true;
    kinds += kind;
  }
  return kinds;
}
