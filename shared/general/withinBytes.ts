/** The longest file name that every system takes, in bytes. */
export const MOST_NAME_BYTES = 255;

const bytesOf = (character: string): number => {
  const code = character.codePointAt(0)!;
  if (code < 0x80) return 1;
  if (code < 0x800) return 2;
  return code < 0x10000 ? 3 : 4;
};

/** The text, or as much of its beginning as fits into so many bytes of UTF-8. */
export function withinBytes(text: string, limit: number): string {
  let [bytes, end] = [0, 0];
  for (const character of text) {
    bytes += bytesOf(character);
    if (bytes > limit) return text.slice(0, end);
    end += character.length;
  }
  return text;
}
