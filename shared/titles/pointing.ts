import { isContentWord } from '../speech/contentWords.ts';
import { type Clause, plainText } from './clause.ts';
import { isPlural } from './wordKinds.ts';

const POINTING =
  /^(?:(?:it|this|that|these|those|they|he|she|him|her|his|them|their|its|here|there|such)(?:'\w+)?|theirs|hers|yours|itself|themselves)$/;
/** At the beginning these lean on what was said before. */
const LEANING =
  /^(?:another|other|others|one|both|either|neither|also|too|then|again|else|instead|otherwise|same|some|that's|this|that)$/;
/** "It's hard to", "it takes years to", "there is": nothing is pointed at. */
const EMPTY =
  /^it(?:'s| is| isn't| was| takes| took)? (?:(?:so|too|not|never|ever|been|always|often|almost|more|much|\w+ly|about|a little|a bit) )*(?:hard|easy|easier|harder|impossible|possible|better|best|important|good|bad|okay|fine|time|worth|dangerous|difficult|expensive|cheaper|safe|wrong|normal|crazy|late|early|never hurts|\w+ (?:years|months|days|courage)|years|months|days)\b.* (?:to|that|if|when|until)\b|^it(?:'s| is| isn't| was) (?:not )?(?:a|an|the) (?:\w+ ){1,2}(?:to|that)\b|^there(?:'s|'re)? |^here's (?:how|why|what)/;

/** "This year", "in this country" */
const NOW = /^(?:years?|weeks?|months?|days?|morning|evening|time|moment|century|era|country|world|earth)$/;

const SOMEBODY = /(?:one|body|people)$/;

/** Whether "it" or "they" could stand for this thing. */
function couldStandFor(pointer: string, thing: string): boolean {
  // "Nobody ever told them" means others.
  if (/^(?:they|them|their|these|those)/.test(pointer))
    return isPlural(thing) || (pointer !== 'them' && SOMEBODY.test(thing));
  if (/^(?:he|she|him|her|his)/.test(pointer)) return isContentWord(thing);
  return isContentWord(thing) && !isPlural(thing) && !SOMEBODY.test(thing);
}

/** How many words point at something that is named only later, or not at all, and how many at something named before. */
export function pointingWords(clause: Clause, from: number, to: number): { unnamed: number; named: number } {
  const { words, kinds } = clause;
  const pointers = words.flatMap(({ plain }, at) => {
    const points = POINTING.test(plain) || (at === from && LEANING.test(plain));
    const isEmpty = kinds[at] === 'J' || (kinds[at] !== 'R' && EMPTY.test(plainText(clause, at, to)));
    return at >= from && at < to && points && !isEmpty ? [at] : [];
  });
  const isNamed = (at: number): boolean => {
    const before = words.slice(from, at).filter((_, index) => kinds[from + index] === 'N');
    const { plain } = words[at]!;
    // "That method": no other thing.
    const isArticle = kinds[at] === 'D' && /^(?:this|that|these|those)$/.test(plain);
    const own = isArticle ? words[kinds.indexOf('N', at)]?.plain : undefined;
    if (own && !NOW.test(own)) return before.some((thing) => thing.plain === own);
    // "A piece of that": what it is a piece of was said before.
    return words[at - 1]?.plain !== 'of' && before.some((thing) => couldStandFor(plain, thing.plain));
  };
  const named = pointers.filter(isNamed).length;
  return { unnamed: pointers.length - named, named };
}
