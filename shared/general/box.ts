export interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** A picture's pixels, 4 bytes each with alpha last. */
export interface Pixels {
  pixels: Uint8Array;
  width: number;
  /** From the start of one row to that of the next: it may be part of a larger picture. */
  rowBytes: number;
}

/** The smallest box around all; null without any. */
export const around = (boxes: readonly Box[]): Box | null => {
  if (boxes.length === 0) return null;
  const [x, y] = [Math.min(...boxes.map((box) => box.x)), Math.min(...boxes.map((box) => box.y))];
  const right = Math.max(...boxes.map((box) => box.x + box.width));
  const bottom = Math.max(...boxes.map((box) => box.y + box.height));
  return { x, y, width: right - x, height: bottom - y };
};
