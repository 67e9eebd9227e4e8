// What the timeline of an hour-long recording costs against the bare ffmpeg calls that it can't do without, and how long
// the page waits for a recording that it can't play itself and for what is on the disk already.
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { DesktopApp } from '../../desktop/types.ts';
import { createMediaServices } from '../../main/media/mediaServices.ts';
import { launchApp, type TestApp } from '../drivers/app.ts';
import { startBackend } from '../drivers/backend.ts';
import { engineProgram } from '../drivers/engineProgram.ts';

/**
 * An odd number, so that `median` lands on a measured ratio: of three sorted values it takes index
 * 1.
 */
const ROUNDS = 3;
/**
 * The sheets are requested all at once, chunks 0 to 9, so the comparison covers ten results
 * against one bare call.
 */
const CHUNKS = 10;
const FILE_THREADS = 4;
const folder = mkdtempSync(join(tmpdir(), 'tessary-speed-'));
const hour = join(folder, 'hour.mp4');
/**
 * `execFileSync` throws when ffmpeg exits with an error, so a recording that can't be made ends
 * the run instead of being measured.
 */
const ffmpeg = (...args: string[]) => execFileSync('ffmpeg', ['-v', 'error', '-nostdin', '-y', ...args]);

/**
 * x265 writes its own log past ffmpeg's `-v`, hence the separate log level.
 */
const HEVC = ['-c:v', 'libx265', '-preset', 'ultrafast', '-x265-params', 'log-level=error', '-tag:v', 'hvc1'];
const DROP_TILE = '::-p-text(Drop a clip)';

/**
 * Sorts a copy and takes the middle: index 25 of 51 waits. An even count would give the upper of
 * the two middle values, and an empty list gives undefined in spite of the type.
 */
const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1]!;

/**
 * A rejection of the work passes straight through, so a failed call never counts as a fast one.
 */
async function timed(work: () => Promise<unknown>): Promise<number> {
  const startedAt = performance.now();
  await work();
  return performance.now() - startedAt;
}

/** A fresh cache for each round: nothing may be answered from the disk. */
const mediaIn = (userData: string) =>
  createMediaServices(
    { path: () => userData, resourcesPath: folder, platform: 'linux' } as unknown as DesktopApp,
    FILE_THREADS,
  );

/** Both sides of each round run one right after the other, so that a busy machine slows both. */
async function compare(
  name: string,
  bareArgs: string[],
  own: (media: ReturnType<typeof mediaIn>) => Promise<unknown>,
) {
  const ratios: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    // The round is part of the folder's name, so no round finds what an earlier one stored.
    const media = mediaIn(join(folder, `${name}-${round}`));
    const bare = await timed(() => media.tools.run('ffmpeg', bareArgs));
    // Own time over bare time: 12 s against 10 s gives 1.20. The limit is only printed, and
    // nothing fails when a ratio is above it.
    ratios.push((await timed(() => own(media))) / bare);
  }
  console.log(`${name} of an hour: ${median(ratios).toFixed(2)} times the bare ffmpeg call (at most 1.3)`);
}

const UNPLAYABLE: [name: string, size: string, encoding: string[]][] = [
  ['hevc.mp4', '1920x1080', HEVC],
  ['hevc-4k.mp4', '3840x2160', HEVC],
  ['mpeg4.avi', '1920x1080', ['-c:v', 'mpeg4', '-q:v', '4', '-c:a', 'mp3']],
  ['prores.mov', '1920x1080', ['-c:v', 'prores', '-profile:v', '1', '-c:a', 'pcm_s16le']],
];

/** Runs in the page: the driver's own steps take a good part of a second. */
function watchStage() {
  const times = new Promise<{ dropped: number; refused: number; playable: number }>((resolve) => {
    // Zero means not seen yet, which the `||=` below relies on to keep the first refusal only.
    let [dropped, refused] = [0, 0];
    const onPlayer = ({ type, target, timeStamp }: Event) => {
      if (!(target instanceof HTMLVideoElement)) return;
      // A width of zero means that the element has no picture that it can show, whether it
      // reported an error or loaded the metadata of the sound alone. A `canplay` counts only with
      // a picture, so sound without one can't end the wait.
      if (target.videoWidth === 0) refused ||= timeStamp;
      else if (type === 'canplay') resolve({ dropped, refused, playable: timeStamp });
    };
    // Media events don't bubble. Only the capture phase brings them to the window, and it also
    // covers players that are created later.
    for (const type of ['loadedmetadata', 'error', 'canplay']) addEventListener(type, onPlayer, true);
    // `performance.now()` and an event's `timeStamp` count from the same origin, so the two can be
    // subtracted.
    addEventListener('drop', () => (dropped = performance.now()), true);
  });
  // The promise is wrapped in an object because `evaluateHandle` waits for a promise that is
  // returned bare. It would then wait for a drop that comes only after it has returned.
  return { times };
}

/** From dropping a recording that the window can't decode to its first picture, while everything else is made of it. */
async function firstPictures({ page, drop }: TestApp) {
  for (const [name, size, encoding] of UNPLAYABLE) {
    const [round, path] = [join(folder, `round-${name}`), join(folder, name)];
    const sources = ['-f', 'lavfi', '-i', `testsrc2=s=${size}:r=30`, '-f', 'lavfi', '-i', 'anoisesrc=a=0.3'];
    ffmpeg(...sources, '-t', '2', ...encoding, round);
    // 29 repeats after the first play make 30 times 2 s, a minute of video, and copying the
    // streams saves encoding it.
    ffmpeg('-stream_loop', '29', '-i', round, '-c', 'copy', path);
    await (await page.waitForSelector('button::-p-text(Edit)'))!.click();
    await page.waitForSelector(DROP_TILE);
    // The listeners must be in place before the drop, or its time would stay 0.
    const watch = await page.evaluateHandle(watchStage);
    await drop(DROP_TILE, path);
    const { dropped, refused, playable } = await watch.evaluate(({ times }) => times);
    // Turns page times into seconds before the first picture: refused at 2,700 ms and playable at
    // 4,200 ms gives 1.5.
    const since = (ms: number) => ((playable - ms) / 1000).toFixed(1);
    console.log(
      `${name} (${size}) can play ${since(refused)} s after the page found that it needs a proxy (at most 2), ` +
        `${since(dropped)} s after it was dropped`,
    );
    // Nothing of this one may run beside the next.
    await page.evaluate(
      async (source) => window.lumvex.clipsCancelProxy(await window.lumvex.clipsHash(source)),
      path,
    );
    // Removes the listeners of `watchStage` along with the page, so the next recording starts with
    // a single set.
    await page.reload();
  }
}

async function answersFromDisk(app: TestApp, minute: string) {
  const times = await app.page.evaluate(
    async (path, short) => {
      const { lumvex } = window;
      const requests: Record<string, () => Promise<unknown>> = {
        'a filmstrip sheet': () => lumvex.timelineFilmstrip({ path, tier: 'coarse', chunk: 1 }),
        'the waveform of a minute': () => lumvex.timelineWaveform(short),
        'the waveform of an hour': () => lumvex.timelineWaveform(path),
        'the loudness of an hour': () => lumvex.timelineOnsetEnvelope(path),
        'a caption preview': () => lumvex.previewCaptions(path, 2, 'English'),
        'the stream facts': () => lumvex.clipsProbeStream(path),
        'the duration': () => lumvex.probeDuration(path),
        'the first frame': () => lumvex.firstFrame(path),
      };
      const found: [string, number[]][] = [];
      for (const [name, request] of Object.entries(requests)) {
        // Not timed: this first request lets the app make and store the result that the timed ones
        // then read.
        await request();
        const waits: number[] = [];
        // One request at a time, so that no wait includes the queue behind another.
        for (let i = 0; i < 51; i++) {
          const startedAt = performance.now();
          await request();
          waits.push(performance.now() - startedAt);
        }
        // The raw waits go back to Node, because `median` doesn't exist in the page.
        found.push([name, waits]);
      }
      return found;
    },
    hour,
    minute,
  );
  for (const [name, waits] of times) {
    console.log(`the page gets ${name} from the disk in ${median(waits).toFixed(1)} ms (at most 5)`);
  }
}

const backend = await startBackend({ engineProgram: await engineProgram() });
try {
  const minute = join(folder, 'minute.mp4');
  ffmpeg(
    ...['-f', 'lavfi', '-i', 'testsrc=s=1280x720:r=30', '-f', 'lavfi', '-i', 'anoisesrc=a=0.3:r=48000'],
    ...['-t', '60', '-ac', '2', '-c:v', 'libx264', '-preset', 'ultrafast', '-g', '60', '-c:a', 'aac', minute],
  );
  // 59 repeats after the first play make 60 minutes. With a key frame at least every 60 frames at
  // 30 a second, the hour has about 1,800 of them, which are all that the bare filmstrip call
  // decodes.
  ffmpeg('-stream_loop', '59', '-i', minute, '-c', 'copy', hour);
  await compare('coarse filmstrip', ['-skip_frame', 'nokey', '-i', hour, '-an', '-f', 'null', '-'], (media) =>
    Promise.all(
      Array.from({ length: CHUNKS }, (_, chunk) =>
        media.filmstripSheet({ path: hour, tier: 'coarse', chunk }),
      ),
    ),
  );
  await compare('waveform', ['-vn', '-i', hour, '-f', 'null', '-'], (media) => media.waveformSummary(hour));
  const { email, password } = await backend.createAccount();
  await using app = await launchApp({
    env: { LUMVEX_API_ORIGIN: backend.origin, LUMVEX_ADMIN_EMAIL: email, LUMVEX_ADMIN_PASSWORD: password },
  });
  // In this order: the filmstrips of what was dropped are still being made afterwards.
  await answersFromDisk(app, minute);
  await firstPictures(app);
} finally {
  // `await using` has closed the app by now, as its block ends before this one runs, so neither
  // the backend nor the files vanish under a running window.
  await backend.remove();
  rmSync(folder, { recursive: true });
}
