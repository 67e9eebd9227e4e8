import { readNumber } from '../../engine/speech/aligner/readNumber.ts';

/** "40" and "forty" are the same word. */
const plain = (text: string): string[] =>
  text
    .replace(/\d+(?:,\d{3})*/g, (digits) => readNumber(digits)[0]!)
    .toLowerCase()
    .replace(/[^\p{L}\p{N}' ]+/gu, ' ')
    .split(/\s+/)
    .filter(Boolean);

/** Wrong, missing and added words as a fraction of those that were said. */
export function wordErrorRate(said: string, heard: string): number {
  const [a, b] = [plain(said), plain(heard)];
  let row = Array.from({ length: b.length + 1 }, (_, index) => index);
  for (const [i, word] of a.entries()) {
    const next = [i + 1];
    for (const [j, other] of b.entries())
      next.push(Math.min(row[j + 1]! + 1, next[j]! + 1, row[j]! + (word === other ? 0 : 1)));
    row = next;
  }
  return row[b.length]! / a.length;
}
