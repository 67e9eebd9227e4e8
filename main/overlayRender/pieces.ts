import { rename } from 'node:fs/promises';
import sharp from 'sharp';
import type { Box, Pixels } from '../../shared/general/box.ts';

/** A part of the frame. */
export interface Piece extends Box, Pixels {
  pixels: Buffer;
}

export const inPixels = ({ x, y, width, height }: Box, pixelRatio: number): Box => ({
  x: x * pixelRatio,
  y: y * pixelRatio,
  width: width * pixelRatio,
  height: height * pixelRatio,
});

export const emptyPiece = (box: Box): Piece => ({
  ...box,
  pixels: Buffer.alloc(box.width * box.height * 4),
  rowBytes: box.width * 4,
});

/** The bytes of one row of a box that lies within the piece, counted from the box's first. */
function rowOf(piece: Piece, { x, y, width }: Box, row: number): Buffer {
  const from = (y + row - piece.y) * piece.rowBytes + (x - piece.x) * 4;
  return piece.pixels.subarray(from, from + width * 4);
}

/** A box within the piece, without a copy of its pixels. */
export function partOf(piece: Piece, box: Box): Piece {
  const { rowBytes, pixels } = piece;
  const from = (box.y - piece.y) * rowBytes + (box.x - piece.x) * 4;
  const length = box.height > 0 ? (box.height - 1) * rowBytes + box.width * 4 : 0;
  return { ...box, rowBytes, pixels: pixels.subarray(from, from + length) };
}

/** The piece without what lies above or below the picture. */
export function rowsWithin(picture: Piece, piece: Piece): Piece {
  const y = Math.max(piece.y, picture.y);
  const height = Math.max(0, Math.min(piece.y + piece.height, picture.y + picture.height) - y);
  return partOf(piece, { x: piece.x, y, width: piece.width, height });
}

export function lay(piece: Piece, onto: Piece): void {
  for (let row = 0; row < piece.height; row++) rowOf(onto, piece, row).set(rowOf(piece, piece, row));
}

/**
 * Whether a piece differs from the picture that it is to be laid on along an edge within the frame: then more may have
 * changed beyond.
 */
export function changesAtEdge(
  piece: Piece,
  picture: Piece,
  frame: { width: number; height: number },
): boolean {
  if (piece.height === 0) return false;
  const [right, bottom] = [piece.x + piece.width, piece.y + piece.height];
  const differs = (edge: Box): boolean =>
    Array.from({ length: edge.height }, (_, row) => row).some(
      (row) => !rowOf(piece, edge, row).equals(rowOf(picture, edge, row)),
    );
  return (
    (piece.y > 0 && differs({ ...piece, height: 1 })) ||
    (bottom < frame.height && differs({ ...piece, y: bottom - 1, height: 1 })) ||
    (piece.x > 0 && differs({ ...piece, width: 1 })) ||
    (right < frame.width && differs({ ...piece, x: right - 1, width: 1 }))
  );
}

/** The engine takes a picture as soon as its file is there, so that comes whole. */
export async function savePicture(path: string, { width, height, pixels }: Piece): Promise<void> {
  const half = `${path}.part`;
  await sharp(pixels, { raw: { width, height, channels: 4 } })
    // The engine reads it once, a moment later: a smaller file isn't worth the time.
    .png({ compressionLevel: 1 })
    .toFile(half);
  await rename(half, path);
}
