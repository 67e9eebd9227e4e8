export type Direction = 'ltr' | 'rtl';

/** The blocks of Hebrew, Arabic and the other scripts that are written from the right. */
const FROM_THE_RIGHT = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc\u{10800}-\u{10fff}\u{1e800}-\u{1efff}]/u;

function ownDirection(text: string): Direction | undefined {
  const letter = /\p{L}/u.exec(text)?.[0];
  if (!letter) return undefined;
  return FROM_THE_RIGHT.test(letter) ? 'rtl' : 'ltr';
}

/**
 * Which way a line runs, and each of its words; null for a line without any right-to-left word. A number runs with
 * the word before it, and an emoji has no way of its own.
 */
export function wordDirections(
  words: readonly string[],
): { line: Direction; words: (Direction | undefined)[] } | null {
  const own = words.map(ownDirection);
  if (!own.includes('rtl')) return null;
  const line = own.find(Boolean)!;
  const ofNumber = (at: number) => own.slice(0, at).findLast(Boolean) ?? line;
  return {
    line,
    words: words.map((word, at) => own[at] ?? (/\p{N}/u.test(word) ? ofNumber(at) : undefined)),
  };
}
