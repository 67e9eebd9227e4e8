/*
 * Picks a caption out of a transcript by counting words. `topicWords` counts the telling words of
 * the whole text, `linesOf` cuts it into candidate lines, and `writeCaption` takes the line whose
 * words are said most often overall. The same counts supply the hashtags, which are the first
 * thing to go when the platform's limit is short.
 */
import type { Platform } from './schedule.ts';

/** Longest caption each platform takes. */
const MAX_LENGTH: Record<Platform, number> = {
  tiktok: 2200,
  instagram: 2200,
  facebook: 2200,
  youtube: 100,
  snapchat: 160,
};
const LONGEST_LINE = 140;
const TAGS = 3;

/**
 * Words of up to three letters need no place here, since `topicWords` drops them by length.
 */
const COMMON = new Set(
  `about after again also always another because been before being below between both cannot could does doing down
  during each even ever every everybody everyone everything first from getting give going gonna good have having here
  into itself just kind know last less like little look made make many maybe mean might more most much must need never
  next nothing only other over people probably quite rather really right said same says should since some somebody
  someone something sometimes still stuff such sure take than that their them then there these they thing things think
  this those though through today together told took under until very want wanted well went were what when where which
  while will with without would yeah years your yourself`.split(/\s+/),
);

/**
 * Apostrophes stay inside a word, so "don't" is one word, which `topicWords` then leaves out.
 */
const wordsOf = (text: string) => text.toLowerCase().match(/\p{L}[\p{L}'’]*/gu) ?? [];

/** How often each word that carries meaning is said. */
function topicWords(text: string): Map<string, number> {
  const counts = new Map<string, number>();
  for (const word of wordsOf(text))
    if (word.length > 3 && !/['’]/.test(word) && !COMMON.has(word))
      counts.set(word, (counts.get(word) ?? 0) + 1);
  return counts;
}

/** Sentences; a transcript without full stops gives stretches of a dozen words. */
function linesOf(text: string): string[] {
  const sentences = text.match(/[^.!?…]+[.!?…]*/g)?.map((line) => line.trim()) ?? [];
  return sentences.flatMap((line) => {
    if (line.length <= LONGEST_LINE) return line ? [line] : [];
    const words = line.split(/\s+/);
    // 30 words give three stretches, of 12, 12 and 6 words.
    return Array.from({ length: Math.ceil(words.length / 12) }, (_, i) =>
      words.slice(i * 12, i * 12 + 12).join(' '),
    );
  });
}

/** The line of a transcript that says most about it, with its topics as hashtags; empty when nothing is said. */
export function writeCaption(text: string, platform: Platform): string {
  const topics = topicWords(text);
  const weight = (line: string) => {
    const words = wordsOf(line);
    // A word repeated within the line counts once, so repetition alone can't lift a line.
    const said = [...new Set(words)].reduce((sum, word) => sum + (topics.get(word) ?? 0), 0);
    // Long lines collect more counts, so the sum is divided by the root of the length; the floor
    // of six keeps very short lines from winning too easily. A sum of 6 in six words weighs 2.45
    // and beats a sum of 5 in eight words, 1.77.
    return said / Math.sqrt(Math.max(6, words.length));
  };
  const lines = linesOf(text);
  // On a tie the earlier line stays.
  const best = lines.reduce((a, b) => (weight(b) > weight(a) ? b : a), lines[0] ?? '');
  // The sort is stable, so topics said equally often keep the order in which they first came up.
  const tags = [...topics]
    .sort((a, b) => b[1] - a[1])
    .slice(0, TAGS)
    .map(([word]) => `#${word}`);
  const limit = MAX_LENGTH[platform];
  const line = best.charAt(0).toUpperCase() + best.slice(1);
  const whole = [line, tags.join(' ')].filter(Boolean).join('\n\n');
  if (whole.length <= limit) return whole;
  // The tags are dropped before the line is cut. The cut leaves one character for the ellipsis: 99
  // and "…" for a limit of 100.
  return line.length <= limit ? line : `${line.slice(0, limit - 1).trimEnd()}…`;
}
