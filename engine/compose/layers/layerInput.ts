import { existsSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { fileUrl, listEntry } from '../../ffmpeg/ffmpeg.ts';
import type { FrameRate } from '../../ffmpeg/mediaFacts.ts';
import type { Part } from '../video/parts.ts';
import type { Layer } from './layers.ts';

/** One entry of a list that ffmpeg plays as one stream of pictures. */
const entry = (png: string, frames: number, { num, den }: FrameRate): string[] => [
  listEntry(png),
  // Without it the picture's own 25 frames per second shift the following ones by up to a frame.
  `option framerate ${num}/${den}`,
  `duration ${((frames * den) / num).toFixed(6)}`,
];

const LOOK_MS = 20;

/** ffmpeg's input for what a layer shows during a part, once that is drawn; null when it shows nothing. */
export async function layerInput(
  { name, stills, blank }: Layer,
  part: Part,
  rate: FrameRate,
  folder: string,
  signal: AbortSignal,
): Promise<string[] | null> {
  const end = part.at + part.count;
  const shown = stills.filter((still) => still.to > part.at && still.from < end);
  const [first] = shown;
  if (!first) return null;
  // The host tells of captions that it is still drawing.
  for (const { png } of shown) while (!existsSync(png)) await wait(LOOK_MS, undefined, { signal });
  if (first.from <= part.at && first.to >= end) return ['-i', fileUrl(first.png)];
  const lines = ['ffconcat version 1.0'];
  let at = part.at;
  for (const { png, from, to } of shown) {
    if (from > at) lines.push(...entry(blank, from - at, rate));
    at = Math.max(at, from);
    lines.push(...entry(png, Math.min(to, end) - at, rate));
    at = Math.min(to, end);
  }
  if (at < end) lines.push(...entry(blank, end - at, rate));
  const list = join(folder, `part-${part.at}.${name}.txt`);
  await writeFile(list, `${lines.join('\n')}\n`);
  return ['-f', 'concat', '-safe', '0', '-i', fileUrl(list)];
}
