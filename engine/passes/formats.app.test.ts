/*
 * Checks that footage in different storage formats looks right after an export. The colour cases
 * store one known orange in many ways, export it and compare a pixel of the result with the
 * original value. Other cases look for the comb of interlaced footage and compare file sizes
 * between quality settings. Each goes through ffmpeg to make its input and through the real passes
 * to export it.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import type { ReframeCrop } from '../../shared/records/framing.ts';
import type { RenderJob } from '../../shared/records/renderJob.ts';
import { exportPasses } from '../../tests/drivers/passes/exportPasses.ts';
import { renderJobOf } from '../../tests/drivers/records/renderJobOf.ts';
import { spokenFootage } from '../../tests/fixtures/spokenFootage.ts';

const folder = mkdtempSync(join(tmpdir(), 'formats-'));
afterAll(() => rmSync(folder, { recursive: true }));

/**
 * The limit of 16 MiB leaves room for a raw frame on standard output, which can exceed Node's
 * default.
 */
const ffmpeg = (...args: string[]): Buffer =>
  execFileSync('ffmpeg', ['-v', 'error', '-y', ...args], { maxBuffer: 2 ** 24 });

const firstFrame = (path: string, filters: string): Buffer =>
  ffmpeg('-i', path, '-vf', filters, '-frames:v', '1', '-f', 'rawvideo', '-');

/**
 * Gives a folder in place of a path, so the export has to find the file name itself. Tracking is
 * off, as these pictures hold nobody to follow unless a test gives its own crops.
 */
async function exported(input: string, change: Partial<RenderJob> = {}): Promise<string> {
  const job = renderJobOf({
    ...{ input, outputDir: join(folder, 'out'), resolution: '720p', tighten: 'off', speakerTracking: false },
    ...{ words: [{ text: 'Hello', start: 0, end: 0.5 }], ...change },
  });
  return (await exportPasses(job)).output;
}

const ORANGE = [0xa0, 0x60, 0x30];
/**
 * The source is plain RGB, so zscale is told its range, transfer and primaries instead of having
 * to find them out.
 */
const FROM_RGB = 'format=gbrp,zscale=min=gbr:rin=full:tin=709:pin=709';
/**
 * Converts the orange to limited-range BT.2020 in 10 bits with the given transfer; `npl` says how
 * bright its white is on the HDR scale.
 */
const hdr = (transfer: string) =>
  `${FROM_RGB}:npl=203:t=${transfer}:p=2020:m=2020_ncl:r=limited,format=yuv420p10`;
/** The browser then goes by range and height, and people saw its picture before they exported. */
const unnamed = (stored: string, format = 'yuv420p') =>
  `scale=${stored},format=${format},setparams=colorspace=unknown`;

/**
 * Two crops make a split, one a single layout. The segment of 1 s outlasts the 0.08 s clip, so it
 * covers each frame.
 */
const framed = (width: number, height: number, ...crops: ReframeCrop[]): Partial<RenderJob> => {
  const layout = crops.length > 1 ? 'split' : 'single';
  return { reframeTimeline: { version: 1, width, height, segments: [{ start: 0, end: 1, layout, crops }] } };
};
/**
 * Half of the 90 by 160 picture at its full width, so that two of them stacked fill an upright
 * video.
 */
const pane = { track: 0, w: 90, h: 80, keyframes: [{ t: 0, x: 0, y: 40 }] };
/** Begins beside the grid on which colours are stored. */
const pan = {
  ...{ track: 0, w: 900, h: 1600 },
  keyframes: [
    { t: 0, x: 1, y: 1 },
    { t: 1, x: 90, y: 90 },
  ],
};

// Each row holds a name, the filter that stores the orange, the marks written into the file and an
// optional framing. Without marks, the rows expect BT.601 for 160 rows, BT.709 for 720 rows, and
// BT.601 again for 720 rows in full range.
test.each<[string, string, string[], Partial<RenderJob>?]>([
  [
    'full range and BT.601',
    `${FROM_RGB}:t=709:p=709:m=470bg:r=full,format=yuvj420p`,
    ['-colorspace', 'bt470bg'],
  ],
  ['a small picture that names no colours', unnamed('out_color_matrix=bt601'), []],
  ['an upright picture that names no colours', unnamed('90:720:out_color_matrix=bt709'), []],
  [
    'full range that names no colours',
    unnamed('720:720:out_color_matrix=bt601:out_range=pc', 'yuvj420p'),
    [],
  ],
  ['HLG', hdr('arib-std-b67'), ['-colorspace', 'bt2020nc', '-color_trc', 'arib-std-b67']],
  ['PQ', hdr('smpte2084'), ['-colorspace', 'bt2020nc', '-color_trc', 'smpte2084']],
  ['two people', unnamed('out_color_matrix=bt601'), [], framed(90, 160, pane, pane)],
  [
    'HLG that is larger than the video, and panned',
    `scale=1080:1920,${hdr('arib-std-b67')}`,
    ['-colorspace', 'bt2020nc', '-color_trc', 'arib-std-b67'],
    framed(1080, 1920, pan),
  ],
])('the colours of %s come out as they were filmed', async (name, stored, marks, change) => {
  const input = join(folder, `${name}.mov`);
  const orange = ['-f', 'lavfi', '-i', 'color=0xA06030:s=90x160:d=0.08,format=rgb24'];
  // Quality 1 is almost lossless, so a difference in the result comes from the colour handling and
  // not from this encoding.
  ffmpeg(...orange, '-vf', stored, '-crf', '1', ...marks, input);
  // As a player does: by what the file says of its colours.
  const shown = 'crop=2:2,zscale=m=gbr:r=full,format=gbrp,format=rgb24';
  const output = await exported(input, change);
  const seen = firstFrame(output, shown);
  // The first three bytes are red, green and blue of one pixel near the middle. A difference of 3
  // in 255 is left for rounding and compression.
  expect(Math.max(...ORANGE.map((value, i) => Math.abs(value - seen[i]!)))).toBeLessThanOrEqual(3);
  const entries = 'stream=color_range,color_space,color_transfer,color_primaries';
  const told = ['-select_streams', 'v', '-show_entries', entries, '-of', 'csv=p=0', output];
  // The output names its colours in full, whatever the input said: limited range, with BT.709 for
  // matrix, transfer and primaries.
  expect(String(execFileSync('ffprobe', ['-v', 'error', ...told])).trim()).toBe('tv,bt709,bt709,bt709');
});

test('interlaced footage loses its comb', async () => {
  const input = join(folder, 'interlaced.mp4');
  // The edge of a bright bar moves 10 pixels per frame at 50 frames a second, and `interlace`
  // weaves two of them into each stored frame. With its low-pass off the comb stays sharp.
  const moving =
    "color=s=90x160:r=50:d=0.16,format=yuv420p,geq='if(lt(X,10*N+10),220,30)':128:128,interlace=lowpass=0";
  ffmpeg('-f', 'lavfi', '-i', moving, '-flags', '+ilme+ildct', '-crf', '1', input);
  // In the second frame the bar ends at 30 in one field and at 40 in the other.
  const column = firstFrame(await exported(input), "select='eq(n,1)',crop=2:200:280:500,format=gray");
  // The picture grows eightfold from 90 to 720 wide, so column 280 is source column 35, between
  // the two edges. A comb would alternate there between about 220 and 30.
  expect(Math.max(...column) - Math.min(...column)).toBeLessThan(30);
});

test('quality decides the size, and a job without a path saves under the name of its source', async () => {
  const { path } = await spokenFootage({ seconds: 0.4, sound: false });
  const sizes: number[] = [];
  // The three exports share one output path, so each size is read before the next export replaces
  // the file.
  for (const bitrate of ['high', 'balanced', 'small'] as const) {
    const output = await exported(path, { bitrate });
    expect(output).toBe(join(folder, 'out', basename(path)));
    sizes.push(statSync(output).size);
  }
  const [high, balanced, small] = sizes as [number, number, number];
  expect(high / balanced).toBeGreaterThan(1.2);
  // Small should come to half of balanced, anywhere from 0.35 to 0.65. The clip has no sound, so
  // the picture decides the sizes.
  expect(Math.abs(small / balanced - 0.5)).toBeLessThan(0.15);
});
