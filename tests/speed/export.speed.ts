// An export with everything in it, against the least that any export costs: ffmpeg decoding as much, a fixed crop and
// scale, and the same encoding. Then the same export in several lengths: time must grow with the output, memory must
// not.
import { execFile } from 'node:child_process';
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { createRequire } from 'node:module';
import { availableParallelism, tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';
import sharp from 'sharp';
import { pictureEncoding, soundEncoding } from '../../engine/compose/encoding.ts';
import { createFfmpeg } from '../../engine/ffmpeg/ffmpeg.ts';
import { createPassTimer } from '../../engine/protocol/passTimer.ts';
import { IDENTITY_LOOK } from '../../shared/looks/pictureLook.ts';
import type { ReframeTimeline } from '../../shared/records/framing.ts';
import type { OverlayLayer, OverlayManifestOutput, OverlayOutput } from '../../shared/records/overlays.ts';
import type { RenderJob } from '../../shared/records/renderJob.ts';
import type { Span } from '../../shared/records/time.ts';
import { exportPasses } from '../drivers/exportPasses.ts';
import { renderJobOf } from '../drivers/renderJobOf.ts';

const run = promisify(execFile);
const folder = join(tmpdir(), 'tessary-speed');
mkdirSync(folder, { recursive: true });
const ffmpeg = (args: string[]) => run('ffmpeg', ['-v', 'error', '-nostdin', '-y', ...args]);

/**
 * The longest export takes seconds 5 to 305, so the footage must go on past that.
 */
const SOURCE_SEC = 330;
/**
 * Odd, so that the median is the ratio of a round that was really measured.
 */
const ROUNDS = 5;
const source = join(folder, 'talk.mp4');
const music = join(folder, 'music.m4a');

/** A photo of people under a moving camera, with a little noise, as phones film at 1080p. */
async function makeFootage(): Promise<void> {
  // Kept between runs. The music is made before the footage gets its final name, so where the
  // footage exists the music was made too.
  if (existsSync(source)) return;
  // The photo comes with an installed package, and its place is worked out from the package's
  // entry file.
  const face = createRequire(import.meta.url).resolve('@vladmandic/face-api');
  const photo = join(dirname(face), '../demo/sample1.jpg');
  const minute = join(folder, 'minute.mp4');
  // The window of 1920 slides between x = 10 and x = 370. The picture is scaled to 2304, which
  // leaves 384 to move in, so the crop stays inside.
  const pan = "crop=1920:1080:x='190+180*sin(t/3)':y='(ih-1080)/2+40*sin(t)',noise=alls=5:allf=t";
  await ffmpeg([
    ...['-loop', '1', '-framerate', '30', '-i', photo, '-f', 'lavfi', '-i', 'anoisesrc=a=0.1:c=pink:r=48000'],
    ...[
      '-t',
      '30',
      '-vf',
      `scale=2304:-2,${pan},format=yuv420p`,
      '-preset',
      'veryfast',
      '-crf',
      '21',
      '-g',
      '60',
    ],
    ...['-colorspace', 'bt709', '-color_range', 'tv', minute],
  ]);
  await ffmpeg(['-f', 'lavfi', '-i', 'sine=f=220:r=44100', '-t', '20', music]);
  // The piece is 30 s long and is repeated as it is, with no encoding, until 330 s are full.
  await ffmpeg([
    '-stream_loop',
    '-1',
    '-i',
    minute,
    '-t',
    String(SOURCE_SEC),
    '-c',
    'copy',
    `${source}.part.mp4`,
  ]);
  // Renamed only when all is written, since the check at the top goes by the name alone.
  await run('mv', [`${source}.part.mp4`, source]);
}

/** Somebody who moves, and a jump to another person every few seconds. */
const followed = (sec: number): ReframeTimeline => ({
  version: 1,
  width: 1920,
  height: 1080,
  segments: Array.from({ length: Math.ceil(sec / 4) }, (_, i) => ({
    ...{ start: i * 4, end: i * 4 + 4, layout: 'single' as const },
    crops: [
      {
        ...{ track: i % 2, w: 606, h: 1080 },
        keyframes: Array.from({ length: 9 }, (_, k) => ({
          ...{ t: i * 4 + k / 2, x: (i % 2 ? 1100 : 200) + 30 * Math.sin(i + k / 2), y: 0 },
        })),
      },
    ],
  })),
});

/** 25 cuts a minute, a tenth of the time. */
const cutsOf = (sec: number): Span[] =>
  Array.from({ length: Math.floor((sec / 60) * 25) }, (_, i) => ({
    start: i * 2.4 + 1.13,
    end: i * 2.4 + 1.37,
  }));

/**
 * `words` goes into the SVG as it stands, so it must hold no `<` or `&`.
 */
const text = (width: number, height: number, words: string, size: number): Promise<Buffer> =>
  sharp(
    Buffer.from(
      `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><rect width="${width}" height="${height}" rx="20" fill-opacity="0.7"/><text x="50%" y="68%" font-size="${size}" font-weight="800" fill="#fff" text-anchor="middle">${words}</text></svg>`,
    ),
  )
    .png()
    .toBuffer();

/** 150 captions a minute in a band, a title and a watermark. */
async function draw(output: OverlayOutput, workFolder: string): Promise<Partial<OverlayManifestOutput>> {
  // Puts a small picture on a clear sheet as wide as the output. A caption 640 wide at left 220 is
  // centred: 220 + 640 + 220 = 1080.
  const sheet = async (
    name: string,
    height: number,
    input: Buffer,
    left: number,
    top: number,
  ): Promise<string> => {
    const png = join(workFolder, `${name}.png`);
    await sharp({ create: { width: 1080, height, channels: 4, background: '#0000' } })
      .composite([{ input, left, top }])
      .png({ compressionLevel: 1 })
      .toFile(png);
    return png;
  };
  const captions: OverlayLayer[] = [];
  // Steps of 0.4 s make 150 a minute. The count before `push` numbers both the text and the file
  // of a caption. The last one may end a little after the output does.
  for (let at = 0; at < output.durationSec; at += 0.4) {
    const line = await text(640, 110, `caption ${captions.length}`, 62);
    const png = await sheet(`caption_${captions.length}`, 392, line, 220, 140);
    captions.push({ png, start: at, end: at + 0.4 });
  }
  const all = { start: 0, end: output.durationSec };
  // The caption sheets are drawn 392 high to match this band, while the title and the watermark
  // lie on sheets of the full height, 1920.
  return {
    captions,
    captionBand: { y: 1400, h: 392 },
    title: {
      png: await sheet('title', 1920, await text(760, 130, 'Nobody expected this', 70), 160, 250),
      ...all,
    },
    watermark: { png: await sheet('wm', 1920, await text(240, 50, '@handle', 36), 800, 1800), ...all },
  };
}

/**
 * Turns on cuts, a moving crop, a look and music together. `change` is spread last, so it
 * overrides any of these.
 */
const full = (sec: number, change: Partial<RenderJob> = {}): RenderJob =>
  renderJobOf({
    ...{ input: source, outputPath: join(folder, 'export.mp4'), tighten: 'off' },
    ...{ trim: { start: 5, end: 5 + sec }, cutSpans: cutsOf(sec), reframeTimeline: followed(sec) },
    words: [{ text: 'Hello', start: 0, end: 0.5 }],
    pictureLook: { ...IDENTITY_LOOK, exposure: 0.9, contrast: 1.1, saturation: 1.1 },
    music: { track: music, volume: 0.1 },
    ...change,
  });

const megabytes = (pid: string): number => {
  try {
    // `VmRSS` is in kB, so 204,800 gives 200. A process that has ended meanwhile has no file to
    // read and counts as 0.
    return Number(/VmRSS:\s+(\d+)/.exec(readFileSync(`/proc/${pid}/status`, 'utf8'))?.[1] ?? 0) / 1024;
  } catch {
    return 0;
  }
};

/** The most memory that this process's children held together while the work ran. */
async function peakMemory(work: () => Promise<number>): Promise<{ sec: number; peak: number }> {
  let peak = 0;
  // Linux has this folder; where it is absent the peak stays 0.
  const task = `/proc/${process.pid}/task`;
  const look = setInterval(() => {
    if (!existsSync(task)) return;
    // Each thread lists the children that it started itself, so all threads are asked. Children of
    // children are not counted.
    const children = readdirSync(task).flatMap((thread) =>
      readFileSync(`${task}/${thread}/children`, 'utf8').trim().split(' '),
    );
    // Keeps the largest sum at one moment, not the sum of each child's own peak. What rises and
    // falls between two looks, 200 ms apart, is missed.
    peak = Math.max(
      peak,
      children.filter(Boolean).reduce((sum, pid) => sum + megabytes(pid), 0),
    );
  }, 200);
  try {
    // Fields are worked out in order, so `peak` is read after the work is done. Put before `sec`,
    // it would still be 0.
    return { sec: await work(), peak };
  } finally {
    clearInterval(look);
  }
}

const threads = availableParallelism();

interface Cost {
  sec: number;
  cpuSec: number;
}

/** What pass "composite" costs, and how long its output is. */
async function composite(job: RenderJob): Promise<Cost & { outputSec: number }> {
  const { timings, request } = await exportPasses(job, { draw, threads });
  const { wall_s, process_cpu_s, ffmpeg: children } = timings[1]!;
  // This process's own time, plus the user and system time of its ffmpeg children.
  const cpuSec = process_cpu_s + children.utime_s + children.stime_s;
  return { sec: wall_s, cpuSec, outputSec: request.durationSec };
}

async function bareLimit(outputSec: number): Promise<Cost> {
  const timer = createPassTimer('bare');
  const signal = new AbortController().signal;
  // Starts at second 5, as `full` does, and encodes as many seconds as the full export gave. The
  // crop is as wide as the moving one, 606, but stands still near the middle: (1920 - 606) / 2 =
  // 657, and 656 is the even number beside it.
  await createFfmpeg({ engineHome: folder, signal, timer }).run([
    ...[
      '-ss',
      '5',
      '-t',
      String(outputSec),
      '-i',
      source,
      '-vf',
      'crop=606:1080:656:0,scale=1080:1920,setsar=1',
    ],
    ...[...pictureEncoding('balanced', { num: 30, den: 1 }), ...soundEncoding, join(folder, 'bare.mp4')],
  ]);
  // ffmpeg does the picture and sound work here, so only the child's time is counted.
  const { wall_s, ffmpeg: child } = timer.timing();
  return { sec: wall_s, cpuSec: child.utime_s + child.stime_s };
}

/**
 * Sorts `values` in place, so it may be called only once their order no longer matters: the loop
 * below prints the latest ratio with `at(-1)` and must be over by then.
 */
const median = (values: number[]): number => values.sort((a, b) => a - b)[values.length >> 1]!;

await makeFootage();
const ratios: number[] = [];
const cpuRatios: number[] = [];
// Alternating: other programs disturb both alike.
for (let round = 0; round < ROUNDS; round++) {
  // The full export goes first, since the length of its output decides how long the bare one must
  // be.
  const whole = await composite(full(30));
  const bare = await bareLimit(whole.outputSec);
  ratios.push(whole.sec / bare.sec);
  cpuRatios.push(whole.cpuSec / bare.cpuSec);
  console.log(
    `  composite ${whole.sec.toFixed(1)} s, bare limit ${bare.sec.toFixed(1)} s: ${ratios.at(-1)!.toFixed(2)}; processor time ${cpuRatios.at(-1)!.toFixed(2)}`,
  );
}
console.log(`pass "composite", everything on, to the bare limit: ${median(ratios).toFixed(2)} (at most 1.1)`);
console.log(`the same in processor time: ${median(cpuRatios).toFixed(2)}`);

const lengths = [15, 60, 300];
const costs: { perSec: number; peak: number }[] = [];
for (const length of lengths) {
  // Filled in by the work itself, because `peakMemory` hands back only the seconds and the peak.
  let outputSec = 1;
  const { sec, peak } = await peakMemory(async () => {
    const made = await composite(full(length));
    outputSec = made.outputSec;
    return made.sec;
  });
  // Divided by the length of the output and not of the trim: in 300 s, the cuts alone take away
  // 125 × 0.24 = 30 s.
  costs.push({ perSec: sec / outputSec, peak });
  console.log(
    `  ${length} s: ${(sec / outputSec).toFixed(3)} s for each second of output, ${peak.toFixed(0)} MB`,
  );
}
/**
 * The middle length is printed above but not compared.
 */
const [short, , long] = costs as [(typeof costs)[0], (typeof costs)[0], (typeof costs)[0]];
// Near 1 means that time grows in step with the output. For the memory below, near 1 means that it
// does not grow.
console.log(`cost of a second at 5 min to 15 s: ${(long.perSec / short.perSec).toFixed(2)}`);
console.log(`memory at 5 min to 15 s: ${(long.peak / short.peak).toFixed(2)}`);
// Only the results go; the footage and the music stay for the next run.
for (const name of ['export.mp4', 'bare.mp4']) rmSync(join(folder, name), { force: true });
