import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { scratchFolder } from '../../tests/drivers/scratchFolder.ts';
import { createFfmpeg } from '../ffmpeg/ffmpeg.ts';
import { createPassTimer } from '../protocol/passTimer.ts';
import { pictureEncoding } from './encoding.ts';
import { joinOutput } from './joinOutput.ts';
import { encodePart } from './video/pictureParts.ts';

test('parts of any length stand evenly one after another, also those made last', async () => {
  const folder = scratchFolder();
  const { signal } = new AbortController();
  const ffmpeg = createFfmpeg({ engineHome: folder, signal, timer: createPassTimer('test') });
  const rate = { num: 24_000, den: 1001 };
  let at = 0;
  const parts = [1, 2, 30, 1, 3, 60, 2].map((count) => {
    at += count;
    return { path: join(folder, `${at}.mp4`), at: at - count, count };
  });
  const sound = join(folder, 'sound.m4a');
  const sec = (at * rate.den) / rate.num;
  await ffmpeg.run(['-f', 'lavfi', '-i', 'anullsrc=r=48000', '-t', sec.toFixed(6), '-c:a', 'aac', sound]);
  const output = join(folder, 'video.mp4');
  const joined = joinOutput(parts, sound, output, { rate, ffmpeg, signal });
  const picture = ['-f', 'lavfi', '-i', 'testsrc2=s=96x96:r=24000/1001', ...pictureEncoding('small', rate)];
  for (const part of parts.toReversed()) await encodePart(part, rate, picture, ffmpeg, {});
  await joined;
  const shown = ['-select_streams', 'v', '-show_entries', 'packet=pts', '-of', 'csv=p=0', output];
  const times = execFileSync('ffprobe', ['-v', 'error', ...shown], { encoding: 'utf8' });
  const inOrder = times
    .trim()
    .split('\n')
    .map(Number)
    .sort((a, b) => a - b);
  expect(inOrder).toEqual(Array.from({ length: at }, (_, i) => i * 1001));
});
