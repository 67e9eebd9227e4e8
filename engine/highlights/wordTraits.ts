/*
 * Rates one sentence by the words in it: `wordTraits` counts how often each list of phrases turns
 * up and makes the hits into numbers from 0 to 1. `anyOf` builds the lists into case-sensitive
 * patterns, so the words must come in small letters, and they are joined by single spaces. A
 * phrase can count towards several traits, as "never" does in ABSOLUTE and NOT. Examples and
 * housekeeping are a matter of yes or no, while the others weigh the hits against the length of
 * the sentence.
 */
import type { Traits } from './traits.ts';

/** Any of these words or phrases, whole. */
const anyOf = (phrases: string): RegExp =>
  new RegExp(`\\b(?:${phrases.trim().replace(/\s*\|\s*/g, '|')})(?![\\w'])`, 'g');

/**
 * "the most" takes the next word along, so "the most important thing" is one hit, not two. A bare
 * "most" is none.
 */
const SUPERLATIVE =
  anyOf(`best | worst | the (?:single )?(?:most|least) \\w+ | most important(?:ly)? | number one
  | (?:bigg|great|hard|easi|fast|quick|smart|strong|weak|larg|small|high|low|simpl|tough|deep|rich|cheap|happi|scari|crazi|saf)est
  | the (?:one|only) (?:thing|way|reason) | the (?:secret|key|truth) | (?:really|very|so|super) important`);
const GENERAL =
  anyOf(`people | people's | everyone(?:'s)? | everybody(?:'s)? | nobody(?:'s)? | no one | anyone | anybody
  | (?:most|all|none) of us | we all | humans | human beings | the world | every (?:single )?(?:person|one)`);
const ABSOLUTE = anyOf('always | never | everything | nothing');
const YOU = anyOf(`you(?! know| see| guys)(?:'re|'ll|'ve|'d)? | your(?:s|self)?`);
const EXAMPLE = anyOf('for example | for instance | (?:an|one|another|good|great) example | such as');
/**
 * The last choice catches regular verbs only right after a pronoun: "we walked" counts, "it
 * worked" doesn't. `(?!need)` is there because "we need" ends in "ed" as well.
 */
const PAST =
  anyOf(`was(?:n't)? | were(?:n't)? | had | did(?:n't)? | went | came | said | told | took | got | made | saw | knew | thought
  | felt | left | met | gave | began | became | ago | back then | (?:i|we|he|she|they) (?!need)\\w{2,}ed`);
const HEDGE =
  anyOf(`kind of | sort of | kinda | you know | i guess | i mean | maybe | probably | i don't know | or something
  | or whatever | a little bit | i suppose | and stuff | um+ | uh+`);
const SELF = anyOf(`i(?:'m|'ve|'d|'ll)? | my(?:self)? | me`);
const FUTURE =
  anyOf(`will | won't | going to | gonna | future | tomorrow | next (?:year|decade|few years) | years from now
  | someday`);
const TIME = anyOf('(?:year|day|hour|minute|month|week|decade)s?');
const CONTRAST =
  anyOf(`instead | rather than | opposite | not \\w+ but | it's not (?:about|that|just|the) | isn't about | but actually
  | even though | versus | (?:most people|people|everyone) thinks? | wrong | myth | mistakes? | counterintuitive
  | contrarian | unlike | whereas`);
const NOT = anyOf(`not | no | never | nothing | nobody | none | without | cannot | \\w+n't`);
const PRESENT = anyOf(`is | are | isn't | aren't | \\w+'re | it's | that's | means`);
/**
 * Read with `search`, which begins at the start of the text each time; `test` on a global pattern
 * would go on from its last hit.
 */
const HOUSEKEEPING =
  anyOf(`welcome (?:back|to) | thanks?(?: you)? (?:(?:so|very) much|for) | subscribe | sponsor(?:s|ed)? | brought to you
  | link in the | show notes | next episode | see you next | for having me | my guest | today's (?:guest|episode) | promo code
  | \\w+ dot com | (?:where|how) can (?:people|folks|listeners) | let(?: us|'s) (?:finish|start|talk|get started|dive)`);

/** Greetings, thanks, advertising and other business of a show; `plain` is in small letters without marks. */
export const isHousekeeping = (plain: string): boolean => plain.search(HOUSEKEEPING) >= 0;

/** The traits that the words of a sentence show by themselves; `plain` are those of its `text` without capitals and marks. */
export function wordTraits({ text: written, plain }: { text: string; plain: readonly string[] }): Traits {
  const text = plain.join(' ');
  const count = (pattern: RegExp): number => text.match(pattern)?.length ?? 0;
  // In a long sentence every common word turns up once: what counts is how densely.
  const density = (hits: number, oneIn: number): number =>
    Math.min(1, (hits * oneIn) / Math.max(oneIn, plain.length));
  // One superlative in up to 30 words gives 1, in 60 words 30 / 60 = 0.5. An absolute word is
  // worth half a general one: with one of each in 50 words, 1.5 * 25 / 50 = 0.75.
  return {
    superlative: density(count(SUPERLATIVE), 30),
    general: density(count(GENERAL) + count(ABSOLUTE) / 2, 25),
    you: density(count(YOU), 14),
    future: density(count(FUTURE), 15),
    time: density(count(TIME), 20),
    contrast: density(count(CONTRAST), 25),
    not: density(count(NOT), 12),
    present: density(count(PRESENT), 10),
    example: Math.min(1, count(EXAMPLE)),
    past: density(count(PAST), 10),
    hedges: density(count(HEDGE), 12),
    self: density(count(SELF), 10),
    // An address is none any more without its full stop.
    housekeeping: Number(isHousekeeping(text) || /\w\.com\b/i.test(written)),
  };
}
