import sharp from 'sharp';
import type { Rows } from '../../shared/caption/captionBand.ts';

/** Writes a picture that holds the rows `drawn` of the frame as one that holds the rows `kept`. */
export async function savePicture(
  path: string,
  pixels: Buffer,
  width: number,
  drawn: Rows,
  kept: Rows,
): Promise<void> {
  const top = Math.max(drawn.top, kept.top);
  const bottom = Math.min(drawn.top + drawn.height, kept.top + kept.height);
  const rows = pixels.subarray((top - drawn.top) * width * 4, (bottom - drawn.top) * width * 4);
  await sharp(rows, { raw: { width, height: bottom - top, channels: 4 } })
    .extend({ top: top - kept.top, bottom: kept.top + kept.height - bottom, background: '#0000' })
    // The engine reads it once, a moment later: a smaller file isn't worth the time.
    .png({ compressionLevel: 1 })
    .toFile(path);
}
