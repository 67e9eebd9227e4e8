import { expect, test } from 'vitest';
import type { Box } from '../../shared/general/box.ts';
import { changesAtEdge, emptyPiece, lay, rowsWithin } from './pieces.ts';

const frame = { width: 100, height: 60 };
/** A picture of the rows 20 to 50, in which a word stands, and a later piece of it with one more pixel. */
function laid(box: Box, x: number, y: number) {
  const picture = emptyPiece({ x: 0, y: 20, width: 100, height: 30 });
  const piece = emptyPiece(box);
  piece.pixels[((y - box.y) * box.width + x - box.x) * 4 + 3] = 255;
  const kept = rowsWithin(picture, piece);
  const isCut = changesAtEdge(kept, picture, frame);
  lay(kept, picture);
  return { isCut, at: picture.pixels.indexOf(255) };
}

test.each<[string, Box, [number, number], boolean]>([
  ['inside', { x: 10, y: 25, width: 20, height: 10 }, [15, 30], false],
  ['at its left edge', { x: 10, y: 25, width: 20, height: 10 }, [10, 30], true],
  ['at its last row', { x: 10, y: 25, width: 20, height: 10 }, [15, 34], true],
  ["at the frame's own edge", { x: 80, y: 25, width: 20, height: 10 }, [99, 30], false],
])('a piece that changes %s', (_, box, [x, y], isCut) => {
  expect(laid(box, x, y)).toEqual({ isCut, at: ((y - 20) * 100 + x) * 4 + 3 });
});

test('a piece outside the rows that are kept changes nothing', () => {
  expect(laid({ x: 0, y: 0, width: 1, height: 1 }, 0, 0)).toEqual({ isCut: false, at: -1 });
});
