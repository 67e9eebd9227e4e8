import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { type Ffmpeg, fileUrl, listEntry } from '../ffmpeg/ffmpeg.ts';
import type { FrameRate } from '../ffmpeg/mediaFacts.ts';
import { PassError } from '../protocol/pass.ts';
import { perSecond } from './plan/frameRate.ts';
import { ENDS_EARLY } from './renderFailure.ts';
import { together } from './together.ts';
import type { PictureFile } from './video/encodeVideo.ts';

/** Sound may miss the picture's end by what one of its packets holds. */
const SOUND_TOLERANCE_SEC = 0.05;

/**
 * Joins the parts of the picture and the sound into one file, without encoding anything again. A video that ends early
 * must not pass for a finished one.
 */
export async function joinOutput(
  parts: readonly PictureFile[],
  sound: string,
  output: string,
  { rate, folder, ffmpeg }: { rate: FrameRate; folder: string; ffmpeg: Ffmpeg },
): Promise<void> {
  const list = join(folder, 'parts.txt');
  const lines = parts.flatMap(({ path, frames }) => [
    listEntry(path),
    // The parts' own lengths are rounded to milliseconds: the frames would stand unevenly at every joint.
    `duration ${(frames / perSecond(rate)).toFixed(6)}`,
  ]);
  await writeFile(list, ['ffconcat version 1.0', ...lines, ''].join('\n'));
  const args = [
    ...['-f', 'concat', '-safe', '0', '-i', fileUrl(list), '-i', fileUrl(sound)],
    ...['-map', '0:v', '-map', '1:a', '-c', 'copy', '-movflags', '+faststart'],
    ...['-f', output.toLowerCase().endsWith('.mov') ? 'mov' : 'mp4', fileUrl(output)],
  ];
  let joined = 0;
  const [{ audio }] = await together([
    () => ffmpeg.probe(sound),
    (signal) => ffmpeg.run(args, { signal, onProgress: (_, frames) => (joined = frames) }),
  ]);
  const planned = parts.reduce((sum, { frames }) => sum + frames, 0);
  const plannedSec = planned / perSecond(rate);
  if (joined !== planned || !audio || Math.abs(audio.durationSec - plannedSec) > SOUND_TOLERANCE_SEC) {
    const found = `${joined} of ${planned} frames, ${audio?.durationSec ?? 0} of ${plannedSec} s of sound`;
    throw new PassError('composite', ENDS_EARLY, { cause: new Error(found) });
  }
}
