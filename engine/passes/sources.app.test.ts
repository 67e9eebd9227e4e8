import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { title0 } from '../../shared/looks/defaultLooks.ts';
import { exportPasses } from '../../tests/drivers/exportPasses.ts';
import {
  beepsIn,
  makeNumberedVideo,
  type NumberedVideo,
  numbersIn,
} from '../../tests/drivers/numberedVideo.ts';
import { renderJobOf } from '../../tests/drivers/renderJobOf.ts';
import { createFfmpeg } from '../ffmpeg/ffmpeg.ts';
import { createPassTimer } from '../protocol/passTimer.ts';

const folder = mkdtempSync(join(tmpdir(), 'sources-'));
afterAll(() => rmSync(folder, { recursive: true }));

const ffmpeg = createFfmpeg({
  engineHome: folder,
  signal: new AbortController().signal,
  timer: createPassTimer('test'),
});

const SURROUND = `aevalsrc='0.8*sin(2*PI*1000*t)*lt(mod(t,1),0.06)|0|0|0|0|0':s=44100:c=5.1`;
const MONO = `aevalsrc='0.8*sin(2*PI*1000*t)*lt(mod(t,1),0.06)':s=22050`;

const sources: Record<
  string,
  { video: Omit<NumberedVideo, 'sec'>; extension?: string; rate?: string; step?: number }
> = {
  'a source without sound': { video: { sound: null } },
  'a phone video lying on its side': { video: { onItsSide: true } },
  'a source whose clock begins late': { video: { startsAt: 1 } },
  'a source of 29.97 frames per second': { video: { rate: '30000/1001' }, rate: '30000/1001' },
  'a source of 60 frames per second, capped to 30': { video: { rate: '60' }, rate: '30/1', step: 2 },
  'odd sizes, 10 bits and five channels': {
    video: { filter: 'scale=91:161', options: ['-pix_fmt', 'yuv444p10le'], sound: SURROUND },
    extension: 'mkv',
  },
  'wide pixels and one channel': {
    video: { filter: 'scale=46:160,setsar=2', sound: MONO },
    extension: 'mov',
  },
};

test.each(Object.entries(sources))('%s comes out frame by frame and in time', async (name, made) => {
  const { video, extension = 'mp4', rate = '30/1', step = 1 } = made;
  const input = join(folder, `${name}.${extension}`);
  makeNumberedVideo(input, { sec: 5, ...video });
  const { output } = await exportPasses(
    renderJobOf({
      ...{
        input,
        outputPath: join(folder, `${name} out.mp4`),
        resolution: '720p',
        tighten: 'off',
        fps: '30',
      },
      ...{ captions: { ...renderJobOf().captions, enabled: false }, trim: { start: 2, end: 4.5 } },
    }),
  );
  const fps = Number(rate.split('/')[0]) / Number(rate.split('/')[1]);
  const count = Math.round(2.5 * fps);
  const frames = numbersIn(output);
  const first = Math.floor((2 - (video.startsAt ?? 0)) * fps + 0.5) * step;
  expect(frames).toEqual(Array.from({ length: count }, (_, i) => first + i * step));
  const { video: picture, audio } = await ffmpeg.probe(output);
  expect(picture).toMatchObject({ width: 720, height: 1280, pixelAspect: 1 });
  expect(audio?.durationSec).toBeCloseTo(count / fps, 2);
  const beeps = video.sound === null ? [] : [0, 1, 2];
  expect(beepsIn(output).map((sec) => Math.round(sec * 50) / 50)).toEqual(beeps);
});

test('the last picture stays while the sound goes on', async () => {
  const [whole, input] = [join(folder, 'whole.mp4'), join(folder, 'longer sound.mp4')];
  makeNumberedVideo(whole, { sec: 4 });
  const short = ['-t', '2', '-i', whole, '-i', whole, '-map', '0:v', '-map', '1:a', '-c', 'copy', input];
  execFileSync('ffmpeg', ['-v', 'error', ...short]);
  const { output } = await exportPasses(
    renderJobOf({
      ...{ input, outputPath: join(folder, 'longer out.mp4'), resolution: '720p', tighten: 'off' },
      ...{ captions: { ...renderJobOf().captions, enabled: false }, title: { ...title0(), enabled: false } },
    }),
    { threads: 4 },
  );
  const frames = numbersIn(output);
  expect(frames.length).toBeGreaterThanOrEqual(119);
  expect(frames.slice(0, 60)).toEqual(Array.from({ length: 60 }, (_, i) => i));
  expect(new Set(frames.slice(66)).size).toBe(1);
});

test('a frame that a screen recorder held for long still shows where a clip begins in the middle of it', async () => {
  const input = join(folder, 'held.mp4');
  makeNumberedVideo(input, { sec: 5, filter: "select='not(between(n,50,99))'", options: ['-vsync', 'vfr'] });
  const { output } = await exportPasses(
    renderJobOf({
      ...{ input, outputPath: join(folder, 'held out.mp4'), resolution: '720p', tighten: 'off' },
      ...{ captions: { ...renderJobOf().captions, enabled: false }, trim: { start: 2, end: 4 } },
    }),
  );
  const shown = Array.from({ length: 60 }, (_, i) => (i < 40 ? 49 : 60 + i));
  expect(numbersIn(output)).toEqual(shown);
});
