import { runUp } from '../speech/opening.ts';
import { type Clause, countWords, plainText } from './clause.ts';

/** A place where something may begin that reads alone. */
export interface Beginning {
  at: number;
  /** Only a run-up or a lead-in stands before it; else it is a part of what was said. */
  whole: boolean;
  /** It was led up to: "The key is", "I tell them,". */
  announced: boolean;
}

const ADVERB = '(?:\\w+ly |just |also |do |still |always |often |usually )?';
const KNOW = `(?:think|believe|guess|feel like|would(?: also)? say|realized|realised|learned|learnt|found(?: out)?|figured out
  |discovered|noticed|know|knew|promise(?: you)?|bet)`;
const KEY = `(?:things?|truth|point|fact|reality|lesson|trick|secret|key|idea|answer|advice|rule|question|reason|part
  |way|goal|step|difference|bottom line|message|principle|solution|premise|insight|takeaway|tip|philosophy|mantra)`;
const SOMEBODY = '(?:them|him|her|people|everybody|everyone|you|(?:my|our|the|young|new|all) \\w+(?: \\w+)?)';
const STATEMENT_FOLLOWS =
  '(?= (?!(?:about|of|it|this|that|how|what|why|who|where|when|to|in|on|for|is|was|are|me|so|i)\\b)\\w)';

/** What only announces the statement, question or order that follows. */
const LEAD_INS = [
  `i(?:'ve)? ${ADVERB}${KNOW}(?: that)?${STATEMENT_FOLLOWS}`,
  `we ${ADVERB}${KNOW}(?: that)?${STATEMENT_FOLLOWS}`,
  '(?:as )?(?:it )?turns out(?: that)?',
  // "One thing I learned from my grandfather is"
  `(?:one|the|another|my|our)(?: [\\w'-]+){0,3} ${KEY}(?: [\\w'-]+){0,8}? (?:is|was)(?: that)?`,
  '(?:we have|the) evidence(?: is (?:\\w+ly )?clear)? that',
  '(?:the )?(?:data|research|studies) shows? that',
  '(?:the |my )?(?:first|second|third|last|next|other)(?: (?:one|part|piece))? (?:is|was)(?: that)?',
  // "What I tell young bakers is that"
  "what(?:'s|'re)?(?: [\\w'-]+){1,9}? (?:is|was)(?: that)?",
  `(?:i|we) ${ADVERB}(?:tell|told|say to|said to|keep telling) ${SOMEBODY}(?: that)?`,
  `(?:in the end|at the end of the day|at some point|first of all|by the way|in fact|in other words|after all|for me|to me
    |in my (?:opinion|experience)|as a result|for example|for instance|of course|that said)`,
  '(?:remember|keep in mind|trust me|believe me)(?: that)?(?= (?:you|we|i|the|an?|no|every|most|people)\\b)',
].map((source) => new RegExp(`^${source.replace(/\s*\n\s*/g, '')}(?= )`));

/** "The worst thing you can do is", "What you shouldn't do is": what follows would say the opposite alone. */
const WARNING =
  /\b(?:worst|mistakes?|wrong|bad|myth|trap|problem|misconception|instead|last thing \w+|(?:never|not|\w+n't) (?:\w+ )?do)\b/;

function leadInLength(clause: Clause, at: number): number {
  const rest = plainText(clause, at);
  const leadIns = LEAD_INS.map((pattern) => pattern.exec(rest)?.[0] ?? '');
  return Math.max(...leadIns.map((leadIn) => (WARNING.test(leadIn) ? 0 : countWords(leadIn))));
}

export function beginnings(clause: Clause): Beginning[] {
  const { words, kinds } = clause;
  const written = words.map(({ text, pauses }) => (pauses ? `${text},` : text));
  const found = new Map<number, Beginning>();
  const add = (from: number, whole: boolean, announced: boolean): void => {
    const at = from + runUp(written.slice(from));
    if (at >= words.length || found.has(at)) return;
    found.set(at, { at, whole, announced });
    const length = leadInLength(clause, at);
    if (length > 0) add(at + length, whole, true);
  };
  add(0, true, false);
  for (let at = 1; at < words.length; at += 1) {
    const before = words[at - 1]!;
    // Without a verb before it, "and" joins two things: "the roots and the soil are dry".
    const joinsThings =
      [before, words[at]!].some(({ plain }) => plain === 'and') && !/[XVZE]/.test(kinds.slice(0, at - 1));
    // Not the “war” that somebody only calls so.
    const isSpeech =
      before.pauses || /^(?:say|says|said|like|ask|asks|asked|go|goes|went)$/.test(before.plain);
    if (words[at]!.quoted && isSpeech) add(at, true, true);
    else if (!joinsThings && (before.pauses || /^(?:and|but|so|because)$/.test(before.plain)))
      add(at, false, false);
  }
  return [...found.values()];
}
