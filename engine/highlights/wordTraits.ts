import { clamp } from '../../shared/general/clamp.ts';
import { endsSentence, plainWord } from '../../shared/speech/sentences.ts';
import type { Traits } from './traits.ts';

/** Any of these words or phrases, whole. */
const anyOf = (phrases: string): RegExp =>
  new RegExp(`\\b(?:${phrases.trim().replace(/\s*\|\s*/g, '|')})(?![\\w'])`, 'g');

const SUPERLATIVE =
  anyOf(`best | worst | the (?:single )?(?:most|least) \\w+ | most important(?:ly)? | number one
  | (?:bigg|great|hard|easi|fast|quick|smart|strong|weak|larg|small|high|low|simpl|tough|deep|rich|cheap|happi|scari|crazi|saf)est
  | the (?:one|only) (?:thing|way|reason) | the (?:secret|key|truth) | (?:really|very|so|super) important`);
const GENERAL =
  anyOf(`people | people's | everyone(?:'s)? | everybody(?:'s)? | nobody(?:'s)? | no one | anyone | anybody
  | (?:most|all|none) of us | we all | humans | human beings | the world | every (?:single )?(?:person|one)`);
const ABSOLUTE = anyOf('always | never | everything | nothing');
const YOU = anyOf(`you(?! know| see| guys)(?:'re|'ll|'ve|'d)? | your(?:s|self)?`);
const FIGURE =
  /\d|^(?:ten|eleven|twelve|\w+teen|(?:twen|thir|for|fif|six|seven|eigh|nine)ty(?:-\w+)?|hundreds?|thousands?|[mb]illions?|percent|dollars|half|twice)$/;
const EXAMPLE = anyOf('for example | for instance | (?:an|one|another|good|great) example | such as');
const PAST =
  anyOf(`was(?:n't)? | were(?:n't)? | had | did(?:n't)? | went | came | said | told | took | got | made | saw | knew | thought
  | felt | left | met | gave | began | became | ago | back then | (?:i|we|he|she|they) (?!need)\\w{2,}ed`);
const HEDGE =
  anyOf(`kind of | sort of | kinda | you know | i guess | i mean | maybe | probably | i don't know | or something
  | or whatever | a little bit | i suppose | and stuff | um+ | uh+`);
const SHOW =
  anyOf(`podcasts? | episodes? | (?:the|this|our|my) (?:show|channel|interview|conversation|guest) | listeners? | viewers?
  | newsletter | (?:we|you|i) (?:just )?(?:talked about|mentioned) | question | talk about | linkedin | twitter`);
const SELF = anyOf(`i(?:'m|'ve|'d|'ll)? | my(?:self)? | me`);
const HOUSEKEEPING =
  anyOf(`welcome (?:back|to) | thanks?(?: you)? (?:(?:so|very) much|for) | subscribe | sponsor(?:s|ed)? | brought to you
  | link in the | show notes | next episode | see you next | for having me | my guest | today's (?:guest|episode) | promo code
  | \\w+(?: dot |\\.)com | (?:where|how) can (?:people|folks|listeners) | let(?: us|'s) (?:finish|start|talk|get started|dive)`);

export const isFigure = (plain: string): boolean => FIGURE.test(plain) && !/^(?:19|20)\d\d$/.test(plain);

/** Greetings, thanks, advertising and other business of a show; `plain` is in small letters without marks. */
export const isHousekeeping = (plain: string): boolean => plain.search(HOUSEKEEPING) >= 0;

/** Capitals inside a sentence. */
const countNames = (words: readonly string[]): number =>
  words.filter((word, at) => at > 0 && /^\p{Lu}\p{Ll}/u.test(word) && !endsSentence(words[at - 1]!)).length;

/** The traits that the words of a sentence show by themselves. */
export function wordTraits(words: readonly string[]): Traits {
  // The full stop of "name.com" stays, and tells an address.
  const plain = words.map((word) => (/\w\.com\b/i.test(word) ? word.toLowerCase() : plainWord(word)));
  const text = plain.join(' ');
  const count = (pattern: RegExp): number => text.match(pattern)?.length ?? 0;
  // In a long sentence every common word turns up once: what counts is how densely.
  const density = (hits: number, oneIn: number): number =>
    Math.min(1, (hits * oneIn) / Math.max(oneIn, words.length));
  return {
    superlative: density(count(SUPERLATIVE), 30),
    general: density(count(GENERAL) + count(ABSOLUTE) / 2, 25),
    you: density(count(YOU), 14),
    full: clamp((words.length - 3) / 15, 0, 1),
    figure: density(plain.filter(isFigure).length, 25),
    example: Math.min(1, count(EXAMPLE)),
    names: density(countNames(words) / 2, 15),
    past: density(count(PAST), 10),
    hedges: density(count(HEDGE), 12),
    show: density(count(SHOW), 30),
    self: density(count(SELF), 10),
    housekeeping: Number(isHousekeeping(text)),
  };
}
