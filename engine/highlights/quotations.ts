import type { SpokenSentence } from './spokenSentences.ts';

/** A published recording often begins with its own best moments; they lie within this time. */
const OPENING_SEC = 180;
/** What is said again sooner is another take, or a refrain. */
const LEAST_APART_SEC = 60;
/** So many words in a row are hardly said twice by chance. */
const RUN_WORDS = 8;
/** Fewer words that come again are a greeting or a slogan. */
const LEAST_WORDS = 40;
const LEAST_QUOTED = { words: 6, share: 0.6 };

/** Which words of the opening come again, and where they do: two sets of places among all words. */
function findRepeats(sentences: readonly SpokenSentence[]) {
  const words = sentences.flatMap((sentence) => sentence.words);
  const plain = sentences.flatMap((sentence) => sentence.plain);
  const openingEnd = (words[0]?.start ?? 0) + OPENING_SEC;
  const firstSaid = new Map<string, number>();
  // Few runs of a long recording begin like one of its opening: only those are put together.
  const beginnings = new Set<string>();
  const [quoting, quoted] = [new Set<number>(), new Set<number>()];
  for (let at = 0; at + RUN_WORDS <= words.length; at += 1) {
    const { start } = words[at]!;
    const beginning = `${plain[at]} ${plain[at + 1]}`;
    const isOpening = start < openingEnd;
    if (!isOpening && !beginnings.has(beginning)) continue;
    beginnings.add(beginning);
    const run = plain.slice(at, at + RUN_WORDS).join(' ');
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

/** For each sentence whether the recording quotes itself there in its opening, and whether it is what is quoted. */
export function findQuotations(sentences: readonly SpokenSentence[]) {
  const { quoting, quoted } = findRepeats(sentences);
  const isPublished = quoting.size >= LEAST_WORDS;
  let before = 0;
  return sentences.map(({ words }) => {
    const places = words.map((_, at) => before + at);
    before += words.length;
    const isQuotation = isPublished && places.some((place) => quoting.has(place));
    const again = places.filter((place) => quoted.has(place)).length;
    const isLong = words.length >= LEAST_QUOTED.words && again > words.length * LEAST_QUOTED.share;
    return { isQuotation, isQuoted: isPublished && !isQuotation && isLong };
  });
}
