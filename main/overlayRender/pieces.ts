import { rename } from 'node:fs/promises';
import sharp from 'sharp';
import type { Box } from '../../shared/general/box.ts';

/** The pixels of a part of the frame, 4 bytes each with alpha last. */
export interface Piece extends Box {
  pixels: Buffer;
}

export const inPixels = ({ x, y, width, height }: Box, pixelRatio: number): Box => ({
  x: x * pixelRatio,
  y: y * pixelRatio,
  width: width * pixelRatio,
  height: height * pixelRatio,
});

export const emptyPiece = (box: Box): Piece => ({ ...box, pixels: Buffer.alloc(box.width * box.height * 4) });

/** The bytes of one row of a box that lies within the piece, counted from the box's first. */
function rowOf(piece: Piece, { x, y, width }: Box, row: number): Buffer {
  const from = ((y + row - piece.y) * piece.width + x - piece.x) * 4;
  return piece.pixels.subarray(from, from + width * 4);
}

export function cutOut(piece: Piece, box: Box): Piece {
  const pixels = Buffer.allocUnsafe(box.width * box.height * 4);
  for (let row = 0; row < box.height; row++) pixels.set(rowOf(piece, box, row), row * box.width * 4);
  return { ...box, pixels };
}

/** The piece without what lies above or below the picture. */
export function rowsWithin(picture: Piece, piece: Piece): Piece {
  const y = Math.max(piece.y, picture.y);
  const height = Math.max(0, Math.min(piece.y + piece.height, picture.y + picture.height) - y);
  const from = (y - piece.y) * piece.width * 4;
  return { ...piece, y, height, pixels: piece.pixels.subarray(from, from + height * piece.width * 4) };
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
