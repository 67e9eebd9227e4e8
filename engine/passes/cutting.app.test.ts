/*
 * Exports numbered footage and reads the frame numbers and beeps back out of the result, so each
 * cut can be checked to the exact frame. The footage carries a number in each frame and a beep at
 * each whole second, which ties picture and sound together. The cases go from cuts in one clip to
 * reordered pieces, several files, looped music and a plan made again from a cache. They share one
 * temporary folder, which is removed at the end.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { RenderJob, StreetJob } from '../../shared/records/renderJob.ts';
import { beepsIn, makeNumberedVideo, numbersIn } from '../../tests/drivers/numberedVideo.ts';
import { exportPasses } from '../../tests/drivers/passes/exportPasses.ts';
import { renderJobOf } from '../../tests/drivers/records/renderJobOf.ts';

const folder = mkdtempSync(join(tmpdir(), 'cutting-'));
const source = join(folder, 'source.mp4');
beforeAll(() => makeNumberedVideo(source, { sec: 6 }));
afterAll(() => rmSync(folder, { recursive: true }));

/**
 * Tightening is off, so nothing is cut but what a test asks for. `change` is spread last and
 * therefore wins over the defaults.
 */
const cutJob = (name: string, change: Partial<RenderJob>): RenderJob =>
  renderJobOf({
    ...{ input: source, outputPath: join(folder, `${name}.mp4`), resolution: '720p', tighten: 'off' },
    ...{ words: [{ text: 'Hello', start: 0, end: 0.5 }], bitrate: 'small' },
    ...change,
  });

/**
 * The end is left out, as with the frames of a span: range(30, 33) gives 30, 31, 32.
 */
const range = (from: number, to: number): number[] => Array.from({ length: to - from }, (_, i) => from + i);

test('a cut clip shows exactly its frames, and every beep sounds with its picture', async () => {
  // Cut spans count from the start of the trim, here 1 s. The first removes 1.5 to 2.2 s, frames
  // 45 to 65; the second 3.415 to 3.682 s, which rounds to frames 102 to 109. This leaves 15 + 36
  // + 40 = 91 frames, or 3.033 s.
  const cutSpans = [
    { start: 0.5, end: 1.2 },
    { start: 2.415, end: 2.682 },
  ];
  const { output, request } = await exportPasses(cutJob('cuts', { trim: { start: 1, end: 5 }, cutSpans }));
  const frames = numbersIn(output);
  expect(request.durationSec).toBeCloseTo(3.033, 3);
  expect(frames).toEqual([...range(30, 45), ...range(66, 102), ...range(110, 150)]);
  const heard = beepsIn(output);
  // Beeps belong to frames 30, 60, 90 and 120 of the trimmed range, and the one at 60 falls into
  // the first cut.
  expect(heard).toHaveLength(3);
  // The picture at each beep must be the first or second frame of a source second, which allows
  // one frame of rounding.
  for (const sec of heard) expect(frames[Math.round(sec * 30)]! % 30, `at ${sec} s`).toBeLessThanOrEqual(1);
  // No partial file may stay beside the video. This has to run before other tests put files into
  // the shared folder.
  expect(readdirSync(folder).sort()).toEqual(['cuts.mp4', 'source.mp4']);
});

test('more than a hundred cuts in a row leave exactly the frames between them', async () => {
  const input = join(folder, 'fast.mp4');
  makeNumberedVideo(input, { sec: 1.76, rate: '125', sound: null });
  // At 125 frames a second, span i covers just frame 2i + 1: the first runs from 0.008 to 0.016 s.
  // Of 220 frames the 110 even ones remain.
  const cutSpans = range(0, 110).map((i) => ({ start: (2 * i + 1) / 125, end: (2 * i + 2) / 125 }));
  const { output } = await exportPasses(cutJob('many', { input, cutSpans }));
  expect(numbersIn(output)).toEqual(range(0, 110).map((i) => 2 * i));
});

test('pieces play in their own order', async () => {
  // The first and third piece overlap, so frames 135 to 149 appear twice. The cut from 4.2 to 4.4
  // s takes frames 126 to 131 out of the first piece.
  const pieces = [
    { start: 4, end: 5 },
    { start: 0, end: 1 },
    { start: 4.5, end: 5.5 },
  ];
  const { output } = await exportPasses(cutJob('pieces', { pieces, cutSpans: [{ start: 4.2, end: 4.4 }] }));
  expect(numbersIn(output)).toEqual([
    ...range(120, 126),
    ...range(132, 150),
    ...range(0, 30),
    ...range(135, 165),
  ]);
  // Source frame 120 opens the video, frame 0 follows after 6 + 18 = 24 frames, and frame 150 is
  // the 15th after the third piece begins at 54.
  expect(beepsIn(output).map((sec) => Math.round(sec * 30))).toEqual([0, 24, 69]);
});

test('interviews are assembled from several files in the order of their segments', async () => {
  const other = join(folder, 'other.mp4');
  makeNumberedVideo(other, { sec: 4, rate: '25' });
  const { input, outputDir, api, captions, title } = cutJob('street', {});
  // At the common 30 frames a second the segments give 30, 30 and 15 frames. The first has just 25
  // of its own, numbers 25 to 49, so some are shown twice.
  const segments = [
    { source: 1, start: 1, end: 2 },
    { source: 0, start: 3, end: 4 },
    { source: 1, start: 0, end: 0.5 },
  ];
  const street: StreetJob = {
    ...{ mode: 'street', input, inputs: [input, other], segments, reframeTimelines: [null, null] },
    ...{ outputDir, outputPath: join(folder, 'street.mp4'), api, captions, title, words: null },
    ...{ resolution: '720p', bitrate: 'small', fps: 'source', music: null },
    ...{ watermark: null, pictureLook: null, imageReveal: null, streetTitle: null },
  };
  const { output } = await exportPasses(street);
  const frames = numbersIn(output);
  expect(frames).toHaveLength(75);
  // The slower file's frames last a little longer at the common rate.
  expect([frames[0], frames[29], frames[30], frames[59], frames[60]]).toEqual([25, 49, 90, 119, 0]);
  expect(beepsIn(output).map((sec) => Math.round(sec * 30))).toEqual([0, 30, 60]);
});

test('music plays under the voice, again and again, and fades out', async () => {
  const track = join(folder, 'music.wav');
  execFileSync('ffmpeg', ['-v', 'error', '-f', 'lavfi', '-i', 'sine=f=300:d=0.7:r=44100', track]);
  const silent = join(folder, 'silent.mp4');
  makeNumberedVideo(silent, { sec: 3, sound: null });
  const { output } = await exportPasses(cutJob('music', { input: silent, music: { track, volume: 0.5 } }));
  // The track lasts 0.7 s, so 0.3 s lies in its first round, 1.5 s in its third, and 2.95 s just
  // before the end, in the fade.
  const levels = [0.3, 1.5, 2.95].map((sec) => {
    const part = ['-ss', String(sec), '-t', '0.04', '-i', output, '-vn', '-ac', '1', '-f', 's16le', '-'];
    const bytes = execFileSync('ffmpeg', ['-v', 'error', ...part]);
    // Two bytes make a sample. In 0.04 s a tone of 300 Hz swings 12 times, so the largest sample
    // is its peak.
    return Math.max(...new Int16Array(bytes.buffer, bytes.byteOffset, bytes.length >> 1));
  });
  // Half the volume of that eighth is a sixteenth of full swing, 2048, and 5 % either way is
  // allowed.
  const [first, again, last] = levels as [number, number, number];
  // ffmpeg's sine has an eighth of full swing.
  for (const level of [first, again]) expect(Math.abs(level / (32768 / 16) - 1)).toBeLessThan(0.05);
  expect(last).toBeLessThan(first / 5);
});

test('the next export of a recording is planned alike, from what the first one found', async () => {
  const cacheFolder = join(folder, 'cache');
  const plan = async (name: string) => {
    const job = cutJob(name, { trim: { start: 0.5, end: 1.5 }, speakerTracking: false });
    const { request, timings } = await exportPasses(job, { cacheFolder });
    // Counts the ffmpeg calls of the first pass, which the cache should bring from one to none.
    return { caption: request.caption, calls: timings[0]!.ffmpeg.calls };
  };
  const first = await plan('once');
  expect(first.calls).toBe(1);
  expect(await plan('again')).toEqual({ ...first, calls: 0 });
});
