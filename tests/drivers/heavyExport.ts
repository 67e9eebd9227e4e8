/*
 * Measures what a demanding export costs in wall time and processor time, and gives two ffmpeg
 * commands to compare it with. `makeFootage` has to run first, since the job and both commands
 * read its files from a folder in the system's temporary directory. `composite` runs the export's
 * passes with overlays drawn here, while `handWritten` and `bareLimit` go through `costOf`, which
 * adds the same encoding to each command.
 */
import { execFile } from 'node:child_process';
import { existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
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
import type { RenderJob, RenderWord } from '../../shared/records/renderJob.ts';
import type { Span } from '../../shared/records/time.ts';
import { exportPasses } from './passes/exportPasses.ts';
import { renderJobOf } from './records/renderJobOf.ts';

const run = promisify(execFile);
/**
 * The folder has a fixed name and outlives the process, so later runs find the footage already
 * made.
 */
const folder = join(tmpdir(), 'tessary-speed');
mkdirSync(folder, { recursive: true });
/**
 * Overwrites without asking and reads no input, so a command can't stop at a prompt.
 */
const ffmpeg = (args: string[]) => run('ffmpeg', ['-v', 'error', '-nostdin', '-y', ...args]);

const SOURCE_SEC = 340;
/**
 * The length is part of the name, so footage of another length isn't mistaken for this one.
 */
const source = join(folder, `talk-${SOURCE_SEC}.mp4`);
const music = join(folder, 'music.m4a');

/** A photo of people under a moving camera, with a little noise, as phones film at 1080p. */
export async function makeFootage(): Promise<void> {
  if (existsSync(source)) return;
  const face = createRequire(import.meta.url).resolve('@vladmandic/face-api');
  const photo = join(dirname(face), '../demo/sample1.jpg');
  const minute = join(folder, 'minute.mp4');
  // The photo is scaled to a width of 2304, which leaves 384 pixels beside the crop. The pan moves
  // x between 190 − 180 = 10 and 190 + 180 = 370, so it stays inside the picture.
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
  // Repeats the thirty seconds, a little over eleven times for 340, and copies the stream, which
  // spares encoding the whole length.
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
  // Renamed only when complete: a run that breaks off leaves the part file, which the check at the
  // top doesn't take for the footage.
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
  // Places a drawing on a transparent sheet of the output's full width, so its position is already
  // in the picture. Light compression keeps the drawing quick.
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
  // A caption every 0.4 seconds makes 150 a minute; an output of one second gets three, at 0, 0.4
  // and 0.8.
  for (let at = 0; at < output.durationSec; at += 0.4) {
    const line = await text(640, 110, `caption ${captions.length}`, 62);
    // The sheet is as high as the caption band below, 392. The line takes up rows 140 to 250 of
    // it.
    const png = await sheet(`caption_${captions.length}`, 392, line, 220, 140);
    captions.push({ png, start: at, end: at + 0.4 });
  }
  const all = { start: 0, end: output.durationSec };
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

/** An export with everything in it, made from so many seconds of the footage. */
export const heavyJob = (sec: number): RenderJob =>
  renderJobOf({
    ...{ input: source, outputPath: join(folder, 'export.mp4'), tighten: 'off' },
    ...{ trim: { start: 5, end: 5 + sec }, cutSpans: cutsOf(sec), reframeTimeline: followed(sec) },
    words: [{ text: 'Hello', start: 0, end: 0.5 }],
    pictureLook: { ...IDENTITY_LOOK, exposure: 0.9, contrast: 1.1, saturation: 1.1 },
    music: { track: music, volume: 0.1 },
  });

const threads = availableParallelism();

/**
 * `sec` is time on the clock, `cpuSec` user and system time together, which can be the larger when
 * several cores work.
 */
interface Cost {
  sec: number;
  cpuSec: number;
}

/** What an ffmpeg command costs whose output is encoded as an export's is. */
async function costOf(args: readonly string[]): Promise<Cost> {
  const output = join(folder, 'bare.mp4');
  const timer = createPassTimer('bare');
  const signal = new AbortController().signal;
  const encoding = [...pictureEncoding('balanced', { num: 30, den: 1 }), ...soundEncoding];
  await createFfmpeg({ engineHome: folder, signal, timer }).run([...args, ...encoding, output]);
  // Only the cost is of interest, so the encoded file goes at once.
  rmSync(output);
  const { wall_s, ffmpeg: child } = timer.timing();
  return { sec: wall_s, cpuSec: child.utime_s + child.stime_s };
}

/** What pass "composite" costs, and how long its output is. */
export async function composite(job: RenderJob): Promise<Cost & { outputSec: number }> {
  const { timings, request, output } = await exportPasses(job, { draw, threads });
  rmSync(output);
  // The second entry is the pass that composes the picture.
  const { wall_s, process_cpu_s, ffmpeg: children } = timings[1]!;
  // This pass works in its own process as well as in ffmpeg, so both shares count.
  const cpuSec = process_cpu_s + children.utime_s + children.stime_s;
  return { sec: wall_s, cpuSec, outputSec: request.durationSec };
}

/**
 * Cuts the time of day out of an ISO date: 3.5 becomes 00:00:03.500, then 00:00:03,500 with the
 * comma that SRT wants. Holds for times under 24 hours.
 */
const srtTime = (sec: number): string => new Date(sec * 1000).toISOString().slice(11, 23).replace('.', ',');

/**
 * The ffmpeg command that one would write by hand for `heavyJob`: the same cuts, a crop that moves and jumps, music, and
 * its words as captions from a subtitle file.
 */
export async function handWritten(sec: number, words: readonly RenderWord[]): Promise<Cost> {
  const subtitles = join(folder, 'captions.srt');
  const lines = words.map(
    ({ text, start, end }, i) => `${i + 1}\n${srtTime(start)} --> ${srtTime(end)}\n${text}\n`,
  );
  // Each entry ends with a line break and the join adds another, which makes the blank line that
  // separates SRT entries.
  writeFileSync(subtitles, lines.join('\n'));
  // True outside the cuts. For five seconds there are two, 1.13 to 1.37 and 3.53 to 3.77; inside
  // one the sum is 1, `not` gives 0 and the frame or sound is dropped.
  const plays = `not(${cutsOf(sec)
    .map(({ start, end }) => `between(t,${start},${end})`)
    .join('+')})`;
  // The order matters. Cut frames go first, so they aren't cropped or scaled. Crop and subtitles
  // need the time before cutting, so `setpts` closes the gaps last. The crop starts near 200 for
  // four seconds, then near 1100 for four.
  const picture = [
    `select='${plays}'`,
    "crop=606:1080:'if(lt(mod(t,8),4),200,1100)+30*sin(t)':0",
    'scale=1080:1920,setsar=1',
    `subtitles=${subtitles}:force_style='Fontsize=24,Bold=1,MarginV=60'`,
    'setpts=N/30/TB',
  ];
  // The music loops without end, so `duration=first` ends the mix with the voice. Without
  // `normalize=0`, amix would scale both inputs down.
  const sound = [
    `[0:a]aselect='${plays}',asetpts=N/SR/TB[voice]`,
    '[1:a]volume=0.1[music]',
    '[voice][music]amix=duration=first:normalize=0[sound]',
  ];
  // Seeking before the input makes its times start at about 0, which is what the cuts count from.
  // The `-t` limits the talk alone, not the music.
  return costOf([
    ...['-ss', '5', '-t', String(sec), '-i', source, '-stream_loop', '-1', '-i', music],
    ...['-filter_complex', [`[0:v]${picture.join(',')}[picture]`, ...sound].join(';')],
    ...['-map', '[picture]', '-map', '[sound]'],
  ]);
}

/** The least that any export costs: ffmpeg decoding as much, a fixed crop and scale, and the same encoding. */
export const bareLimit = (outputSec: number): Promise<Cost> =>
  costOf([
    ...['-ss', '5', '-t', String(outputSec), '-i', source],
    ...['-vf', 'crop=606:1080:656:0,scale=1080:1920,setsar=1'],
  ]);
