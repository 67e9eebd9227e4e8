import sharp from 'sharp';
import type { Box } from '../../../shared/general/box.ts';

/** The smallest box around everything a layer's picture draws, or null when it draws nothing. */
export async function inkBox(png: string): Promise<Box | null> {
  const { data, info } = await sharp(png)
    .ensureAlpha()
    .extractChannel(3)
    .raw()
    .toBuffer({ resolveWithObject: true });
  let [left, right, top, bottom] = [info.width, -1, -1, -1];
  for (let y = 0; y < info.height; y++) {
    const row = data.subarray(y * info.width, (y + 1) * info.width);
    const first = row.findIndex((alpha) => alpha > 0);
    if (first < 0) continue;
    if (top < 0) top = y;
    bottom = y;
    left = Math.min(left, first);
    right = Math.max(
      right,
      row.findLastIndex((alpha) => alpha > 0),
    );
  }
  return bottom < 0 ? null : { x: left, y: top, width: right - left + 1, height: bottom - top + 1 };
}
