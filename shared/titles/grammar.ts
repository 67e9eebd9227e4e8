import { type Clause, plainText } from './clause.ts';
import { isPlainVerb, isPlural, mayBeVerb } from './wordKinds.ts';

/** "Most of the old people in the village and their dogs" */
const THING = 'R?(?:[AD]P)?D*R?[AEGD]*N+';
const THINGS = `${THING}(?:P(?:${THING}|G))?(?:C${THING})?`;
/** "who live alone", "that has doubled", "you see": with all of its own verbs, so that none is taken for the main one. */
const RELATIVE = '(?:[JW][SDANRPOTG]*(?=(?<own>X+R*[EGV]?|[VE]))\\k<own>[SDANRPOTGXVE]*?|SR*[XVE]+[RPO]*)?';
const STATEMENT = new RegExp(`^R*(?:Z|(?:S|${THINGS}${RELATIVE})R*[XVE]|N?G(?:D*A*N+|O)?R*[XV])`);
const LEADING_THINGS = new RegExp(`^R*${THINGS}`);

const NAMED_BY_CLAUSE = new RegExp(`^R*${THINGS}[JW]`);

/** "The ones who say they don't make mistakes": what they say has verbs, but none of the ones. */
function kindsOf({ words, kinds }: Clause, from: number, to: number): string {
  const own = kinds.slice(from, to);
  if (!NAMED_BY_CLAUSE.test(own)) return own;
  let isReported = false;
  return [...own]
    .map((kind, at) => {
      const isSubject = /^(?:i|we|they|he|she)$/.test(words[from + at]!.plain);
      isReported = isSubject ? !'JW'.includes(own[at - 1]!) : isReported && 'RXVE'.includes(kind);
      return isReported && 'XVE'.includes(kind) ? 'O' : kind;
    })
    .join('');
}

const FOR_MANY = /^(?:are|were|have|do|aren't|weren't|haven't|don't)$/;

/** "Money and | peace are not just words": begun amid its subject. */
function isHalved({ words, kinds }: Clause, from: number, verb: number): boolean {
  if (words[from - 1]?.plain !== 'and' || !/^[^CP]*N$/.test(kinds.slice(from, verb))) return false;
  const { plain } = words[verb]!;
  return (FOR_MANY.test(plain) || isPlainVerb(plain)) && !isPlural(words[verb - 1]!.plain);
}

/** Whether it begins with a subject and its verb. */
export function isStatement(clause: Clause, from: number, to: number): boolean {
  const { words } = clause;
  const own = kindsOf(clause, from, to);
  const subjectAndVerb = STATEMENT.exec(own)?.[0];
  if (subjectAndVerb) {
    const subject = from + /^R*/.exec(own)![0].length;
    const verb = from + subjectAndVerb.length - 1;
    return !isHalved(clause, from, verb) && !words.slice(subject, verb).some(({ pauses }) => pauses);
  }
  // "The baker needs an oven": a verb that was taken for a noun.
  return (
    !/[XVZ]/.test(own) &&
    [...(LEADING_THINGS.exec(own)?.[0] ?? '')].some((kind, at, things) => {
      const [before, word] = [words[from + at - 1]?.plain ?? '', words[from + at]!.plain];
      const isBetween = kind === 'N' && things[at - 1] === 'N' && from + at < to - 1;
      return isBetween && mayBeVerb(word) && isPlainVerb(word) === isPlural(before);
    })
  );
}

/** Told by the order of the words, "how do we", so that questions inside a sentence are found too. */
export function isQuestion(clause: Clause, from: number): boolean {
  const plain = plainText(clause, from);
  const kinds = clause.kinds.slice(from);
  if (/^(?:(?:to|for|in|at|on|with) )?(?:what|how|why|where|when|who|which|whom)\b/.test(plain))
    // "What is important is to …" is none.
    return clause.asks
      ? /^P?[WJ][ADRN]*X|^Y|^W[ADRN]*V/.test(kinds)
      : /^P?[WJ][ADRN]*X[SDO]/.test(kinds) && !/^what (?:is|was)\b/.test(plain);
  return clause.asks && /^X[SDNAG]/.test(kinds);
}

const NO_ORDER = new RegExp(
  `^(?:${`see|look|listen|guess|say|let|let's|wait|thank|thanks|excuse|go ahead|come on|mind|bless|help|suppose|imagine|mean|figure
  |like|welcome|do|have|hope|love|wish|bet|need|want|matter|cost|seem|sound|happen|hurt|fear|last|sleep|rest|train|plant|plan|point|land
  |(?:trust|believe|call|remind|join|tell|give|ask|show|get) (?:me|it|him|her|us|this|that)|read (?:it|that)`.replace(
    /\s*\n\s*/g,
    '',
  )})\\b`,
);

/** "Never sharpen a knife" */
export function isOrder(clause: Clause, at: number): boolean {
  const plain = plainText(clause, at);
  const told = plain.replace(/^(?:(?:don't|never|always|please|just) )+/, '');
  const isStressed = /^(?:don't|never|always)\b/.test(plain);
  const verb = clause.words.length - told.split(' ').length;
  const [word = ''] = told.split(' ');
  if (word !== 'be' && !isPlainVerb(word)) return false;
  // "Tax reform should": a thing, and not an order.
  const isThing = /^(?:$|[XZVEC]|N+[XV])/.test(clause.kinds.slice(verb + 1));
  return !isThing && (isStressed || !NO_ORDER.test(told));
}
