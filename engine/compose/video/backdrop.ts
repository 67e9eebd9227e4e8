import { join } from 'node:path';
import sharp from 'sharp';
import { backdropBand } from '../../../shared/looks/pictureLook.ts';
import type { PictureBackdrop } from '../../../shared/records/looks.ts';
import { type Layer, PLAY } from '../layers/layers.ts';

/** The dark band behind the captions: clear at its edges, darkest in its middle. */
export async function backdropLayer(
  { on, strength, size }: PictureBackdrop,
  captionCy: number,
  { frames, folder }: { frames: number; folder: string },
): Promise<Layer[]> {
  const { topPct, heightPct } = backdropBand(captionCy, size);
  const [top, height] = [topPct, heightPct].map((pct) => (pct / 100) * PLAY.height) as [number, number];
  const firstRow = Math.max(0, Math.floor(top));
  const rows = Math.min(PLAY.height, Math.ceil(top + height)) - firstRow;
  if (!on || rows <= 0) return [];
  const pixels = Buffer.alloc(PLAY.width * rows * 4);
  for (let row = 0; row < rows; row++) {
    const place = (firstRow + row + 0.5 - top) / height;
    const alpha = Math.round(255 * strength * Math.max(0, 1 - Math.abs(2 * place - 1)));
    for (let x = 0; x < PLAY.width; x++) pixels[(row * PLAY.width + x) * 4 + 3] = alpha;
  }
  const png = join(folder, 'backdrop.png');
  await sharp(pixels, { raw: { width: PLAY.width, height: rows, channels: 4 } })
    .png()
    .toFile(png);
  const picture = { x: 0, y: firstRow, width: PLAY.width, height: rows };
  return [
    {
      name: 'backdrop',
      stills: [{ png, from: 0, to: frames }],
      blank: png,
      pixelRatio: 1,
      picture,
      ink: picture,
      difference: false,
    },
  ];
}
