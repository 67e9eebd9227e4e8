/**
 * A number written into a page as black and white squares, so that a capture itself proves which draw it shows:
 * a browser may answer with the picture before.
 */
const MARK_BITS = 24;
/** Side of a square in page pixels, and so the mark's height. */
export const MARK_PX = 8;
export const MARK_MAX = 2 ** MARK_BITS - 1;

/** Whether each square is white, the lowest bit first. */
export const markSquares = (mark: number): boolean[] =>
  Array.from({ length: MARK_BITS }, (_, bit) => Math.floor(mark / 2 ** bit) % 2 === 1);

/**
 * The number in a capture, given its pixels (4 bytes each, alpha last), its width and the row where the mark begins,
 * all in device pixels; null when there is no whole mark.
 */
export function readMark(
  pixels: Uint8Array,
  width: number,
  top: number,
  devicePixelRatio = 1,
): number | null {
  const side = MARK_PX * devicePixelRatio;
  const row = Math.floor(top + side / 2);
  let mark = 0;
  for (let bit = 0; bit < MARK_BITS; bit++) {
    const at = (row * width + Math.floor((bit + 0.5) * side)) * 4;
    if (pixels[at + 3] !== 255) return null;
    if (pixels[at]! > 127) mark += 2 ** bit;
  }
  return mark;
}
