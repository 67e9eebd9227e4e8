/** Never chosen for their length alone. */
const STOPWORDS: ReadonlySet<string> = new Set(
  (
    'about after again along around because been before being between could doing every going gonna have having ' +
    'just like more most other over really should since some something still than that their them then there ' +
    'these they thing things this those through under until very was were what when where which while will with ' +
    'would your'
  ).split(' '),
);

/** Letters, digits and apostrophes only. */
const clean = (word: string): string => word.replace(/[^\p{L}\p{N}']/gu, '');

const isCapitals = (word: string): boolean => /\p{L}/u.test(word) && word === word.toUpperCase();

function score(word: string, shoutedLine: boolean): number {
  if (/^\p{N}+$/u.test(word)) return 1000 + word.length;
  if (!shoutedLine && word.length >= 2 && isCapitals(word)) return 500 + word.length;
  return word.length >= 5 && !STOPWORDS.has(word.toLowerCase()) ? word.length : 0;
}

/** The one word of a line to set apart: a number, else a word in capitals, else the longest; -1 for none. */
export function pickEmphasisIndex(words: readonly string[]): number {
  const cleaned = words.map(clean);
  const withLetters = cleaned.filter((word) => /\p{L}/u.test(word));
  const shoutedLine = withLetters.length > 0 && withLetters.every(isCapitals);
  let best = -1;
  let most = 0;
  for (const [index, word] of cleaned.entries()) {
    const points = score(word, shoutedLine);
    if (points <= most) continue;
    best = index;
    most = points;
  }
  return best;
}

/** The small words of a line, which an accent colour may hold back. */
export const minorWordIndices = (words: readonly string[]): number[] =>
  words.flatMap((word, index) => {
    const cleaned = clean(word);
    return cleaned !== '' && cleaned.length <= 2 && !/\p{N}/u.test(cleaned) ? [index] : [];
  });
