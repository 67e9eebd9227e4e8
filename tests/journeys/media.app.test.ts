/*
 * Plays videos in the real page and compares the shown pictures with numbers drawn into the
 * frames. `open` loads an address into a single player, and `expectAtFrame` seeks in whatever was
 * opened last, so the order of these calls matters. Files are played directly, through a finished
 * proxy and through one still being made. The last test also kills and restarts the app, replacing
 * the shared `app` that the helpers read.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { mediaAddress } from '../../renderer/lib/media/mediaAddress.ts';
import { launchApp, type TestApp } from '../drivers/app.ts';
import { makeNumberedVideo, numbersIn } from '../drivers/numberedVideo.ts';

const folder = mkdtempSync(join(tmpdir(), 'tessary-media-'));
const at = (name: string) => join(folder, name);
let app: TestApp;
beforeAll(async () => {
  app = await launchApp();
  // `mediaAddress` is called here in Node, where there is no window, so the page's own
  // configuration is put in its place.
  vi.stubGlobal('window', { lumvexConfig: await app.page.evaluate(() => window.lumvexConfig) });
});
afterAll(async () => {
  await app.close();
  rmSync(folder, { recursive: true });
});

/** Opens a file in a player of the real page; answers how long it is. */
const open = (url: string) =>
  app.page.evaluate(async (address) => {
    const player =
      document.querySelector('video') ?? document.body.appendChild(document.createElement('video'));
    player.muted = true;
    player.src = address;
    // The handlers may be set after the source, because media events are not fired until the
    // running script yields. An unplayable file rejects with the player's message instead of
    // hanging.
    await new Promise((resolve, reject) => {
      player.onloadeddata = resolve;
      player.onerror = () => reject(new Error(player.error?.message));
    });
    return player.duration;
  }, mediaAddress(url));

/** The number that the shown frame carries. */
const shownNumber = () =>
  app.page.evaluate(() => {
    // The number is drawn as ten bands, lowest bit on top. Scaled to 160 pixels in height, each
    // band takes 16, and its middle is sampled at 8 + bit × 16. Frame 585 lights bits 0, 3, 6 and
    // 9: 1 + 8 + 64 + 512.
    const context = new OffscreenCanvas(90, 160).getContext('2d')!;
    context.drawImage(document.querySelector('video')!, 0, 0, 90, 160);
    const isLit = (bit: number) => context.getImageData(45, 8 + bit * 16, 1, 1).data[0]! > 125;
    return Array.from({ length: 10 }, (_, bit) => (isLit(bit) ? 2 ** bit : 0)).reduce((a, b) => a + b);
  });

/**
 * Aims past the middle of the frame, because a time on the border could show its neighbour. Frame
 * 90 is asked for at 90.6 / 30 = 3.02 s, and it lasts from 3.00 to 3.03 s. `number` differs from
 * `frame` when the source itself carries other numbers.
 */
async function expectAtFrame(frame: number, number = frame): Promise<void> {
  await app.page.evaluate(
    (sec) => {
      document.querySelector('video')!.currentTime = sec;
    },
    (frame + 0.6) / 30,
  );
  // A player tells that it has sought before it shows the picture.
  await expect.poll(shownNumber, { interval: 10 }).toBe(number);
}

const mediaUrl = (path: string, fresh = false) =>
  app.page.evaluate((file, bust) => window.lumvex.mediaUrl(file, bust), path, fresh);

it('plays a video of any name and seeks anywhere in it', async () => {
  // Space, `#`, `?` and `%` have a meaning in addresses, so the name only works if it is escaped
  // correctly.
  const video = at('Täke #1? 100 %.mp4');
  makeNumberedVideo(video, { sec: 20 });
  expect(await open(await mediaUrl(video))).toBeCloseTo(20, 0);
  // Jumps back and forth, beginning near the end of the 600 frames, so playing on from the start
  // would not be enough.
  for (const frame of [585, 15, 303, 90]) await expectAtFrame(frame);
});

// The rows vary codec, container, frame order and start time. With an output offset of 100 the
// timestamps begin at 100 s, yet the pictures are expected on a timeline that starts at zero.
it.each([
  ['hevc.mp4', ['-c:v', 'libx265', '-x265-params', 'log-level=error', '-tag:v', 'hvc1']],
  ['old.avi', ['-c:v', 'mpeg4', '-q:v', '2']],
  ['reordered.avi', ['-bf', '3']],
  ['vp8.mkv', ['-c:v', 'libvpx', '-b:v', '1M', '-c:a', 'ac3']],
  ['late.mp4', ['-output_ts_offset', '100']],
  ['late.mkv', ['-output_ts_offset', '100']],
  ['prores.mov', ['-c:v', 'prores_ks', '-pix_fmt', 'yuv422p10le', '-c:a', 'pcm_s16le']],
])('plays %s through a proxy, with its pictures and its sound on the timeline', async (name, options) => {
  const video = at(name);
  makeNumberedVideo(video, { sec: 5, options });
  const { durationSec, proxy, sheet, peaks } = await app.page.evaluate(async (path) => {
    const { lumvex } = window;
    const [hash, durationSec] = await Promise.all([lumvex.clipsHash(path), lumvex.probeDuration(path)]);
    const [made, filmstrip, waveform] = await Promise.all([
      lumvex.clipsMakeProxy(path, hash, durationSec),
      lumvex.timelineFilmstrip({ path, tier: 'mid', chunk: 0 }),
      lumvex.timelineWaveform(path),
    ]);
    // The samples are spread into a plain array, since a typed array would not come back from the
    // page as an array.
    return {
      durationSec,
      proxy: made,
      sheet: filmstrip!,
      peaks: [...new Float32Array(waveform!.amplitudes)],
    };
  }, video);

  expect(await open(await mediaUrl(proxy, true))).toBeCloseTo(5, 0);
  expect(durationSec).toBeCloseTo(5, 0);
  // The expected numbers are read from the source file, so the proxy is measured against what the
  // source really holds at each position.
  const numbers = numbersIn(video);
  // Three neighbours in a row reveal a shift by a single frame.
  for (const frame of [135, 30, 91, 92, 93]) await expectAtFrame(frame, numbers[frame]);

  expect(sheet).toMatchObject({ tileW: 40, tileH: 72, count: Math.ceil(durationSec), startSec: 0 });
  const picture = await app.page.evaluate(async (address) => {
    const image = new Image();
    image.src = address;
    await image.decode();
    return [image.naturalWidth, image.naturalHeight];
  }, mediaAddress(sheet.url));
  // The sheet keeps its full width of 96 tiles, 3840 pixels, even though this short video fills
  // only a few of them.
  expect(picture).toEqual([96 * 40, 72]);

  // A beep of 60 ms at every full second.
  const loud = peaks.flatMap((peak, index) => (peak > 0.3 ? [Math.floor(index / 62.5)] : []));
  // There are 62.5 peaks to a second, so index 125 belongs to second 2. Sound that has slipped
  // would put a beep into the wrong second or leave one out.
  expect([...new Set(loud)]).toEqual([0, 1, 2, 3, 4]);
});

const HOUR_SEC = 3600;

/** Asks for a proxy and waits until ten seconds of it stand. */
const beginProxy = (path: string, hash: string) =>
  app.page.evaluate(
    async (source, id, hour) => {
      const { lumvex } = window;
      // Listens before the proxy is requested, so no early progress is missed. `pct` is a fraction
      // here: ten seconds of an hour are reached at about 0.0028.
      const begun = new Promise<void>((resolve) => {
        const stop = lumvex.onProgress((event) => {
          if (event.runId !== `proxy-${id}` || event.type !== 'stage' || event.pct * hour < 10) return;
          stop();
          resolve();
        });
      });
      // The failure is turned into its message at once, so the later cancel causes no unhandled
      // rejection. The promise is parked on the window because this call returns long before it
      // settles.
      const build = lumvex.clipsMakeProxy(source, id, hour).catch((error: Error) => error.message);
      Object.assign(window, { build });
      await begun;
      return lumvex.clipsProxyPath(id, source);
    },
    path,
    hash,
    HOUR_SEC,
  );

it('plays a proxy that still grows, and stops making it when asked, when the app quits and after it was killed', async () => {
  const video = at('long.mov');
  makeNumberedVideo(at('round.mov'), { sec: 5, sound: null, options: ['-c:v', 'mpeg4', '-q:v', '8'] });
  // So long that no machine is done with it before the test is.
  const rounds = ['-stream_loop', String(HOUR_SEC / 5 - 1)];
  // 719 repeats after the first play make 720 × 5 s = 3600 s, copied without encoding.
  execFileSync('ffmpeg', ['-v', 'error', ...rounds, '-i', at('round.mov'), '-c', 'copy', video]);
  const hash = await app.page.evaluate((path) => window.lumvex.clipsHash(path), video);
  const playable = await open(await mediaUrl(await beginProxy(video, hash), true));
  // The player must see more than the first seconds but less than the hour, which shows that the
  // file was opened while still growing.
  expect(playable).toBeGreaterThan(5);
  expect(playable).toBeLessThan(HOUR_SEC - 1);
  await expectAtFrame(90);
  const ending = await app.page.evaluate(async (id) => {
    await window.lumvex.clipsCancelProxy(id);
    return (window as unknown as { build: Promise<string> }).build;
  }, hash);
  expect(ending).toMatch(/cancelled \(LMX-CLIPS-6004\)$/);

  // Finds the processes that have the source path in their command line; `-ww` keeps `ps` from
  // cutting long lines short.
  const encoders = () =>
    execFileSync('ps', ['-ww', '-eo', 'args='], { encoding: 'utf8' })
      .split('\n')
      .filter((command) => command.includes(video));
  await beginProxy(video, hash);
  const killed = app;
  killed.host.process.kill('SIGKILL');
  await killed.host.exited;
  // SIGKILL gives the host no chance to stop its encoder, so one must still be running. Without
  // this check the next expectation could pass with nothing to clean up.
  expect(encoders()).toHaveLength(1);
  // The same user data is passed on, so the new start can find out about the encoder that the
  // killed app left.
  app = await launchApp({ userData: killed.userData });
  await expect.poll(encoders).toEqual([]);

  await beginProxy(video, hash);
  await app.close();
  await expect.poll(encoders).toEqual([]);
  await killed.close();
});
