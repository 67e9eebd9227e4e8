import { execFileSync } from 'node:child_process';
import sharp from 'sharp';

export const PICTURE = { width: 540, height: 960 };

/** RGB bytes at the size at which pictures are compared. */
export const comparable = (image: Uint8Array): Promise<Buffer> =>
  sharp(image)
    .resize({ ...PICTURE, fit: 'fill' })
    .removeAlpha()
    .raw()
    .toBuffer();

export const frameOf = (video: string, frame: number): Promise<Buffer> =>
  comparable(
    execFileSync(
      'ffmpeg',
      [
        '-v',
        'error',
        '-i',
        video,
        '-vf',
        `select=eq(n\\,${frame})`,
        '-frames:v',
        '1',
        '-c:v',
        'png',
        '-f',
        'image2',
        '-',
      ],
      { maxBuffer: 2 ** 26 },
    ),
  );

/** Rows of a picture, as fractions of its height. */
export type Band = readonly [top: number, bottom: number];

/** A screenshot's outermost pixels are mixed with what lies around the stage. */
const EDGE_PX = 3;

function* pixelsOf([top, bottom]: Band): Generator<[x: number, y: number, at: number]> {
  const { width, height } = PICTURE;
  const lastRow = Math.min(height - EDGE_PX, bottom * height);
  for (let y = Math.max(EDGE_PX, Math.round(top * height)); y < lastRow; y++)
    for (let x = EDGE_PX; x < width - EDGE_PX; x++) yield [x, y, (y * width + x) * 3];
}

/** The mean difference of two pictures, from 0 to 255. */
export function meanDifference(a: Buffer, b: Buffer, band: Band = [0, 1]): number {
  let [sum, count] = [0, 0];
  for (const [, , at] of pixelsOf(band))
    for (let channel = 0; channel < 3; channel++, count++)
      sum += Math.abs(a[at + channel]! - b[at + channel]!);
  return sum / count;
}

/** Left, top, right and bottom of what is drawn on a plain background, as fractions of the picture's width. */
export function inkBox(picture: Buffer, band: Band): number[] {
  const background = picture.subarray((EDGE_PX * PICTURE.width + EDGE_PX) * 3);
  const box = [Infinity, Infinity, -Infinity, -Infinity] as [number, number, number, number];
  for (const [x, y, at] of pixelsOf(band)) {
    if ([0, 1, 2].every((channel) => Math.abs(picture[at + channel]! - background[channel]!) < 40)) continue;
    [box[0], box[1]] = [Math.min(box[0], x), Math.min(box[1], y)];
    [box[2], box[3]] = [Math.max(box[2], x), Math.max(box[3], y)];
  }
  return box.map((px) => px / PICTURE.width);
}

/** Writes the pictures side by side, ten to a row. */
export async function writeContactSheet(pictures: readonly Buffer[], path: string): Promise<void> {
  const { width, height } = PICTURE;
  const size = {
    width: width * Math.min(10, pictures.length),
    height: height * Math.ceil(pictures.length / 10),
  };
  const tiles = pictures.map((input, index) => ({
    input,
    raw: { ...PICTURE, channels: 3 as const },
    left: (index % 10) * width,
    top: Math.floor(index / 10) * height,
  }));
  await sharp({ create: { ...size, channels: 3, background: '#000' } })
    .composite(tiles)
    .toFile(path);
}
