// What the timeline of an hour-long recording costs against the bare ffmpeg calls that it can't do without, and how long
// the page waits for a recording that it can't play itself and for what is on the disk already.
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { DesktopApp } from '../../desktop/types.ts';
import { createMediaServices } from '../../main/media/mediaServices.ts';
import { launchApp, type TestApp } from '../drivers/app.ts';

const ROUNDS = 5;
const CHUNKS = 10;
const folder = mkdtempSync(join(tmpdir(), 'tessary-speed-'));
const hour = join(folder, 'hour.mp4');
const ffmpeg = (...args: string[]) => execFileSync('ffmpeg', ['-v', 'error', '-nostdin', '-y', ...args]);

const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1]!;

async function timed(work: () => Promise<unknown>): Promise<number> {
  const startedAt = performance.now();
  await work();
  return performance.now() - startedAt;
}

/** A fresh cache for each round: nothing may be answered from the disk. */
const mediaIn = (userData: string) =>
  createMediaServices({
    path: () => userData,
    resourcesPath: folder,
    platform: 'linux',
  } as unknown as DesktopApp);

/** Both sides of each round run one right after the other, so that a busy machine slows both. */
async function compare(
  name: string,
  bareArgs: string[],
  own: (media: ReturnType<typeof mediaIn>) => Promise<unknown>,
) {
  const ratios: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const media = mediaIn(join(folder, `${name}-${round}`));
    const bare = await timed(() => media.tools.run('ffmpeg', bareArgs));
    ratios.push((await timed(() => own(media))) / bare);
  }
  console.log(`${name} of an hour: ${median(ratios).toFixed(2)} times the bare ffmpeg call (at most 1.3)`);
}

/** From the wish to see a recording that the window can't decode to its first picture, as the editor goes about it. */
async function firstPicture({ page }: TestApp) {
  const path = join(folder, 'hevc.mp4');
  ffmpeg(
    ...['-f', 'lavfi', '-i', 'testsrc=s=1920x1080:r=30', '-f', 'lavfi', '-i', 'anoisesrc=a=0.3', '-t', '40'],
    ...['-c:v', 'libx265', '-preset', 'ultrafast', '-x265-params', 'log-level=error', '-tag:v', 'hvc1', path],
  );
  const ms = await page.evaluate(async (source) => {
    const { lumvex, lumvexConfig } = window;
    const hash = await lumvex.clipsHash(source);
    await lumvex.clipsProbeStream(source);
    const startedAt = performance.now();
    await new Promise<void>((resolve) => {
      lumvex.onProgress((event) => event.type === 'stage' && event.pct * 40 >= 10 && resolve());
      lumvex.clipsMakeProxy(source, hash, 40).catch(() => {});
    });
    const url = await lumvex.mediaUrl(await lumvex.clipsProxyPath(hash, source), true);
    const player = document.createElement('video');
    player.src = lumvexConfig.mediaBase + url.slice('lumvex-media:///'.length);
    await new Promise((resolve) => {
      player.onloadeddata = resolve;
    });
    const waited = performance.now() - startedAt;
    await lumvex.clipsCancelProxy(hash);
    return waited;
  }, path);
  console.log(
    `an HEVC recording shows its first picture ${(ms / 1000).toFixed(1)} s after the wish (at most 2)`,
  );
}

async function answersFromDisk(app: TestApp) {
  const times = await app.page.evaluate(async (path) => {
    const { lumvex } = window;
    const requests: Record<string, () => Promise<unknown>> = {
      'a filmstrip sheet': () => lumvex.timelineFilmstrip({ path, tier: 'coarse', chunk: 1 }),
      'the waveform of an hour': () => lumvex.timelineWaveform(path),
      'the stream facts': () => lumvex.clipsProbeStream(path),
      'the duration': () => lumvex.probeDuration(path),
      'the first frame': () => lumvex.firstFrame(path),
    };
    const found: [string, number[]][] = [];
    for (const [name, request] of Object.entries(requests)) {
      await request();
      const waits: number[] = [];
      for (let i = 0; i < 51; i++) {
        const startedAt = performance.now();
        await request();
        waits.push(performance.now() - startedAt);
      }
      found.push([name, waits]);
    }
    return found;
  }, hour);
  for (const [name, waits] of times) {
    console.log(`the page gets ${name} from the disk in ${median(waits).toFixed(1)} ms (at most 5)`);
  }
}

try {
  const minute = join(folder, 'minute.mp4');
  ffmpeg(
    ...['-f', 'lavfi', '-i', 'testsrc=s=1280x720:r=30', '-f', 'lavfi', '-i', 'anoisesrc=a=0.3:r=48000'],
    ...['-t', '60', '-ac', '2', '-c:v', 'libx264', '-preset', 'ultrafast', '-g', '60', '-c:a', 'aac', minute],
  );
  ffmpeg('-stream_loop', '59', '-i', minute, '-c', 'copy', hour);
  await compare('coarse filmstrip', ['-skip_frame', 'nokey', '-i', hour, '-an', '-f', 'null', '-'], (media) =>
    Promise.all(
      Array.from({ length: CHUNKS }, (_, chunk) =>
        media.filmstripSheet({ path: hour, tier: 'coarse', chunk }),
      ),
    ),
  );
  await compare('waveform', ['-vn', '-i', hour, '-f', 'null', '-'], (media) => media.waveformSummary(hour));
  await using app = await launchApp();
  await firstPicture(app);
  await answersFromDisk(app);
} finally {
  rmSync(folder, { recursive: true });
}
