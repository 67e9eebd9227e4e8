import { type SpokenSentence, takesOver } from './spokenSentences.ts';

const OPENING =
  /\b(?:(?:brought to you|sponsored) by|today's sponsor|word from (?:our|my|the|today's) sponsor|for sponsoring)\b/i;
const ADDRESS =
  /\w\.(?:com|io|ai|co|dev|org|net|app|so)\b|\bdot com\b|\bslash \w|\b(?:promo|discount) code\b|\bfree trial\b|\b\w(?:-\w){2,}\b/i;
/** An advert ends with where to go; so many sentences after its opening an address belongs to something else. */
const MOST_SENTENCES = 24;

/** For each sentence whether it belongs to an advert that a speaker reads out. */
export function findAdverts(sentences: readonly SpokenSentence[]): boolean[] {
  const found = sentences.map(() => false);
  for (const [from, opening] of sentences.entries()) {
    if (!OPENING.test(opening.text)) continue;
    let last = from;
    for (let at = from + 1; at <= from + MOST_SENTENCES; at += 1) {
      const next = sentences[at];
      if (!next || takesOver(opening, next)) break;
      if (ADDRESS.test(next.text)) last = at;
    }
    found.fill(true, from, last + 1);
  }
  return found;
}
