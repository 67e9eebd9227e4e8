/*
 * Feeds unusual files and names to the media code and checks the outcome with real ffmpeg runs.
 * Most inputs are generated on the spot from ffmpeg's own test sources, small and with a known
 * picture or sound, so that one pixel or one peak tells which stream was used. The same input
 * often goes through several routes, such as thumbnail, filmstrip, preview and export, because
 * they have to agree. The tests share one temporary folder and one set of media tools, and some
 * put fake timers in place that are undone after each test.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import sharp from 'sharp';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { createFfmpeg } from '../../engine/ffmpeg/ffmpeg.ts';
import { createPassTimer } from '../../engine/protocol/passTimer.ts';
import { createFirstFrame } from '../../main/media/firstFrame.ts';
import { probeStream } from '../../main/media/probes/streamProbe.ts';
import { buildProxyArgs } from '../../main/media/proxy/proxyPlan.ts';
import { createAudioSummaries } from '../../main/media/timeline/audioSummaries.ts';
import { filmstripArgs } from '../../main/media/timeline/filmstripArgs.ts';
import { createSourceMeta } from '../../main/media/timeline/sourceMeta.ts';
import { createTimelineTools } from '../../main/media/timeline/timelineTools.ts';
import { createMediaTools } from '../../main/media/tools/mediaTools.ts';
import { previewAsk, previewAudioArgv } from '../../main/previews/previewAsk.ts';
import { guardInputs } from '../../shared/media/guardInputs.ts';
import type { RenderJob } from '../../shared/records/renderJob.ts';
import { exportPasses } from '../drivers/passes/exportPasses.ts';
import { renderJobOf } from '../drivers/records/renderJobOf.ts';

const folder = mkdtempSync(join(tmpdir(), 'tessary-awkward-'));
const at = (name: string) => join(folder, name);
afterAll(() => rmSync(folder, { recursive: true }));
afterEach(() => vi.useRealTimers());

/**
 * Returns what ffmpeg writes to its standard output, which is how frames and samples reach the
 * tests without a file. The buffer allows 16 MiB, enough for raw sound of this length.
 */
const ffmpeg = (...args: string[]) =>
  execFileSync('ffmpeg', ['-v', 'error', '-nostdin', '-y', ...args], { maxBuffer: 2 ** 24 });
const made = (source: string) => ['-f', 'lavfi', '-i', source];
const tools = createMediaTools((name) => name);
const firstFrame = createFirstFrame(tools, at('thumbs'));
/**
 * The first frame comes as a data URL, so the picture is what follows the comma, in base64.
 */
const thumbnail = async (path: string) =>
  sharp(Buffer.from((await firstFrame(path))!.split(',')[1]!, 'base64'));
const engineTools = () =>
  createFfmpeg({
    engineHome: '/nowhere',
    signal: new AbortController().signal,
    timer: createPassTimer('test'),
  });

/**
 * Runs all passes of an export and returns the path of the result. The values in change are spread
 * last and win over the defaults, which switch off tightening and speaker tracking to keep the
 * picture simple.
 */
async function exported(input: string, change: Partial<RenderJob> = {}): Promise<string> {
  const job = renderJobOf({
    ...{ input, outputDir: at('out'), resolution: '720p', tighten: 'off', speakerTracking: false },
    ...{ words: [{ text: 'Hello', start: 0, end: 0.5 }], ...change },
  });
  return (await exportPasses(job)).output;
}

const frameAt = (path: string, sec: number) =>
  ffmpeg('-ss', String(sec), '-i', path, '-frames:v', '1', '-c:v', 'png', '-f', 'image2pipe', '-');

// A playable file beside the playlists: if a playlist were followed, it would yield a picture, and
// the null below would not come from a missing target.
beforeAll(
  () =>
    void ffmpeg(...made('testsrc=s=64x36:r=5:d=1'), ...made('sine=d=1'), '-c:v', 'libx264', at('private.ts')),
);

/**
 * Holds no end marker. The first case adds one; the endless case leaves it out, which to a player
 * means that more pieces will follow.
 */
const PLAYLIST = '#EXTM3U\n#EXT-X-TARGETDURATION:6\n#EXT-X-MEDIA-SEQUENCE:0\n#EXTINF:6,\n';

test.each([
  ['a playlist', `${PLAYLIST}${at('private.ts')}\n#EXT-X-ENDLIST\n`],
  ['an endless playlist', `${PLAYLIST}${at('missing.ts')}\n`],
  ['a concat script', 'ffconcat version 1.0\nfile private.ts\n'],
])('%s under the name of a video opens nothing', async (name, text) => {
  const path = at(`${name}.mp4`);
  writeFileSync(path, text);
  expect([await firstFrame(path), await probeStream(tools, path)]).toEqual([null, null]);
  await expect(exported(path)).rejects.toThrow(/has no readable video/);
});

test.runIf(process.platform === 'linux')(
  'a video whose name is as long as the disk takes is exported',
  async () => {
    // The character takes three bytes in UTF-8, so the name has 10 + 80 × 3 + 4 = 254 bytes, just
    // below the usual limit of 255. The export shortens it to 73 characters, 233 bytes, and cuts
    // between characters, not inside one.
    const path = at(`back\\slash${'長'.repeat(80)}.mp4`);
    ffmpeg(...made('testsrc=s=64x36:r=5:d=1'), ...made('sine=d=1'), '-c:v', 'libx264', path);
    expect(basename(await exported(path))).toBe(`back\\slash${'長'.repeat(73)}.mp4`);
  },
);

test('a name that looks like an address is a file', () => {
  // Without the file: prefix ffmpeg would read the part before the colon as a protocol.
  expect(guardInputs(['-i', 'http:x.mp4'], (path) => `/here/${path}`).at(-1)).toBe('file:/here/http:x.mp4');
});

test.each([
  ['host', (path: string) => tools.run('ffmpeg', ['-i', path, '-f', 'null', '-'])],
  ['engine', (path: string) => engineTools().run(['-i', path, '-f', 'null', '-'])],
])('the %s ends a tool that makes no progress', async (name, run) => {
  const path = at(`${name}.pipe`);
  // Nobody ever writes to this pipe, so a tool that opens it for reading waits without end.
  execFileSync('mkfifo', [path]);
  // Only the interval functions are faked. The setTimeout below stays real and pushes the fake
  // clock on by a minute every 50 ms, so the watch over the tool's progress runs out quickly while
  // the tool itself runs in real time.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const minutesPass = setTimeout(function pass() {
    vi.advanceTimersByTime(60_000);
    minutesPass.refresh();
  }, 50);
  await expect(run(path)).rejects.toThrow(/made no progress/);
  clearTimeout(minutesPass);
});

test('the host ends its tools with itself', async () => {
  execFileSync('mkfifo', [at('stuck.pipe')]);
  const stuck = tools.run('ffprobe', [at('stuck.pipe')]);
  // Called before the run has settled, so the tool is still stuck on its pipe and the rejection
  // names the signal that ended it.
  tools.killAll();
  await expect(stuck).rejects.toThrow(/SIGKILL/);
});

test('a picture that changes its shape is fitted, not stretched', async () => {
  const pieces = ['320x180', '180x320'].map((size, index) => {
    // A white square of 24 by 24 in the middle of a black picture. Stretching would turn it into a
    // rectangle, whichever shape the picture has.
    const square = `color=s=${size}:r=5:d=1,drawbox=(iw-24)/2:(ih-24)/2:24:24:white:fill`;
    // MPEG-TS pieces can be joined byte by byte. The offset puts the second piece at second 1,
    // after the first, so the joined file changes from landscape to portrait halfway.
    return ffmpeg(
      ...made(square),
      '-c:v',
      'libx264',
      '-bf',
      '0',
      '-output_ts_offset',
      String(index),
      '-f',
      'mpegts',
      '-',
    );
  });
  writeFileSync(at('both.ts'), Buffer.concat(pieces));
  ffmpeg('-i', at('both.ts'), '-c', 'copy', at('both.mkv'));
  const output = await exported(at('both.mkv'));
  // One moment from each piece. Trimming removes the dark surroundings and leaves the square.
  for (const sec of [0.4, 1.4]) {
    const { info } = await sharp(frameAt(output, sec))
      .trim({ threshold: 128 })
      .toBuffer({ resolveWithObject: true });
    // A precision of 0.7 allows a difference of about 0.1, which leaves room for soft edges after
    // scaling.
    expect(info.width / info.height).toBeCloseTo(1, 0.7);
  }
});

test('a thumbnail has the shape in which the picture is shown', async () => {
  // Each pixel is shown twice as wide as it is high, so 90 by 90 pixels make a 2:1 picture and a
  // thumbnail of 540 by 270.
  ffmpeg(...made('color=s=90x90:d=0.2'), '-vf', 'setsar=2', at('wide pixels.mp4'));
  expect(await (await thumbnail(at('wide pixels.mp4'))).metadata()).toMatchObject({
    width: 540,
    height: 270,
  });
});

test('of two pictures in one file, thumbnail, filmstrip and export show the first', async () => {
  const input = at('two.mkv');
  // The second picture is marked as default and is also the larger one, so a choice by flag or by
  // size would take the black picture instead of the white one.
  const second = ['-disposition:v:0', '0', '-disposition:v:1', 'default'];
  ffmpeg(
    ...made('color=white:s=90x160:d=1'),
    ...made('color=black:s=180x320:d=1'),
    '-map',
    '0',
    '-map',
    '1',
    ...second,
    input,
  );
  const plan = { startSec: 0, lenSec: 1, intervalSec: 1, count: 1 };
  const sheet = { input, output: at('two.jpg'), tier: 'fine', plan, tile: { tileW: 36, tileH: 64 } } as const;
  await tools.run('ffmpeg', filmstripArgs(sheet, { hwDecode: false, everyFrame: true }));
  for (const picture of [
    await thumbnail(input),
    sharp(sheet.output),
    sharp(frameAt(await exported(input), 0.4)),
  ])
    expect((await picture.raw().toBuffer())[0]).toBeGreaterThan(200);
});

test('of two sounds in one file, captions, waveform, preview copy and export take the first', async () => {
  const input = at('two microphones.mp4');
  // The first sound is an audible mono tone. The second is silent but stereo and marked as
  // default, so a peak near zero reveals that the wrong one was taken.
  ffmpeg(
    ...made('color=s=90x160:r=5:d=1'),
    ...made("aevalsrc='0.5*sin(2*PI*300*t)':d=1:s=48000"),
    ...made('anullsrc=cl=stereo:r=48000:d=1'),
    ...['-map', '0', '-map', '1', '-map', '2', '-disposition:a:0', '0', '-disposition:a:1', 'default', input],
  );
  await tools.run('ffmpeg', previewAudioArgv(previewAsk(input, 1, '', null, {}), at('heard.m4a')));
  await tools.run('ffmpeg', buildProxyArgs(input, at('copy.mp4'), 'reencode', 'software'));
  const timeline = createTimelineTools(tools);
  const sourceMeta = createSourceMeta(tools, at('sprites'));
  const peaks = await createAudioSummaries({ root: folder, timeline, sourceMeta }).waveformSummary(input);
  // Copying the bytes gives a buffer of their own that starts at zero. A Node buffer may be a view
  // into a larger one, and its .buffer would then bring in foreign bytes.
  const loudest = (bytes: Uint8Array) =>
    new Float32Array(new Uint8Array(bytes).buffer).reduce((a, b) => Math.max(a, b));
  const soundOf = (path: string) => ffmpeg('-i', path, '-ac', '1', '-f', 'f32le', '-');
  for (const sound of [
    soundOf(at('heard.m4a')),
    soundOf(at('copy.mp4')),
    soundOf(await exported(input)),
    peaks!.amplitudes,
  ])
    expect(loudest(sound)).toBeGreaterThan(0.2);
});

test('a loud voice and loud music together stay below full scale, and in time', async () => {
  // Voice and music are both silent for half a second and then start at 0.9 of full scale. Their
  // common start is what the timing check below looks for.
  ffmpeg(
    ...made('color=s=90x160:r=5:d=1'),
    ...made("aevalsrc='0.9*sin(2*PI*300*t)*gte(t,0.5)':d=1:s=48000"),
    '-c:a',
    'pcm_s16le',
    at('loud.mov'),
  );
  ffmpeg(...made("aevalsrc='0.9*sin(2*PI*440*t)*gte(t,0.5)':d=1:s=48000"), at('loud.wav'));
  const output = await exported(at('loud.mov'), { music: { track: at('loud.wav'), volume: 0.6 } });
  // Takes the first channel as it is. Mixing the channels down could change the peak that is being
  // measured.
  const bytes = ffmpeg('-i', output, '-af', 'pan=mono|c0=c0', '-f', 'f32le', '-');
  const levels = new Float32Array(new Uint8Array(bytes).buffer).map(Math.abs);
  expect(levels.reduce((a, b) => Math.max(a, b))).toBeLessThan(1);
  // The first loud sample should be near number 24,000, which is 0.5 seconds at 48,000 per second.
  // The precision of 2.5 allows about 1.6 ms, so even a small delay added by the sound filters
  // fails.
  expect(levels.findIndex((level) => level > 0.3) / 48_000).toBeCloseTo(0.5, 2.5);
});
