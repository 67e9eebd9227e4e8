import { plainWord } from '../../shared/speech/sentences.ts';
import type { SpokenSentence } from './spokenSentences.ts';
import type { Traits } from './traits.ts';

/** A published recording often begins with its own best moments; they lie within this time. */
const OPENING_SEC = 180;
/** What is said again sooner is another take, or a refrain. */
const LEAST_APART_SEC = 60;
/** So many words in a row are hardly said twice by chance. */
const RUN_WORDS = 8;
/** Fewer words that come again are a greeting or a slogan. */
const LEAST_WORDS = 40;
const LEAST_QUOTED = { words: 6, share: 0.6 };

interface PlacedWord {
  plain: string;
  start: number;
  sentence: number;
}

/** Which words of the opening come again, and where: two sets of indices. */
function findRepeats(words: readonly PlacedWord[]) {
  const openingEnd = (words[0]?.start ?? 0) + OPENING_SEC;
  const runAt = (at: number): string => {
    let run = '';
    for (let word = at; word < at + RUN_WORDS; word += 1) run += `${words[word]!.plain} `;
    return run;
  };
  const firstSaid = new Map<string, number>();
  // Few runs of a long recording begin like one of its opening: only those are put together.
  const beginnings = new Set<string>();
  const [quoting, quoted] = [new Set<number>(), new Set<number>()];
  for (let at = 0; at + RUN_WORDS <= words.length; at += 1) {
    const { plain, start } = words[at]!;
    const beginning = `${plain} ${words[at + 1]!.plain}`;
    const isOpening = start < openingEnd;
    if (!isOpening && !beginnings.has(beginning)) continue;
    beginnings.add(beginning);
    const run = runAt(at);
    const first = firstSaid.get(run);
    if (first === undefined) {
      if (isOpening) firstSaid.set(run, at);
    } else if (start - words[first]!.start >= LEAST_APART_SEC) {
      for (let word = 0; word < RUN_WORDS; word += 1) {
        quoting.add(first + word);
        quoted.add(at + word);
      }
    }
  }
  return { quoting, quoted };
}

/** Marks what a recording quotes of itself in its opening, there and where it is really said. */
export function findQuotations(sentences: readonly SpokenSentence[]): Traits[] {
  const words = sentences.flatMap(({ words: said }, sentence) =>
    said.map(({ text, start }) => ({ plain: plainWord(text), start, sentence })),
  );
  const { quoting, quoted } = findRepeats(words);
  if (quoting.size < LEAST_WORDS) return sentences.map(() => ({}));
  const countIn = (found: ReadonlySet<number>): number[] => {
    const counts = sentences.map(() => 0);
    for (const word of found) counts[words[word]!.sentence]! += 1;
    return counts;
  };
  const [quotingWords, quotedWords] = [countIn(quoting), countIn(quoted)];
  return sentences.map(({ words: said }, at) => {
    if (quotingWords[at]! > 0) return { quotation: 1 };
    const isQuoted = said.length >= LEAST_QUOTED.words && quotedWords[at]! > said.length * LEAST_QUOTED.share;
    return isQuoted ? { quoted: 1 } : {};
  });
}
