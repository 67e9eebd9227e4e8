import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, renameSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import sharp from 'sharp';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { IDENTITY_LOOK } from '../../shared/looks/pictureLook.ts';
import type { OverlayLayer } from '../../shared/records/overlays.ts';
import type { RenderJob } from '../../shared/records/renderJob.ts';
import { exportPasses } from '../../tests/drivers/passes/exportPasses.ts';
import { renderJobOf } from '../../tests/drivers/records/renderJobOf.ts';

const folder = mkdtempSync(join(tmpdir(), 'layers-'));
const source = join(folder, 'plain.mp4');

const ffmpeg = (args: string[]): Buffer =>
  execFileSync('ffmpeg', ['-v', 'error', '-nostdin', '-y', ...args], { maxBuffer: 2 ** 28 });

beforeAll(() => {
  // An orange that no grey mistake could hide in.
  const picture = 'color=0xC07830:s=90x160:r=30:d=2,scale=out_color_matrix=bt709:out_range=tv,format=yuv420p';
  const marked = ['-colorspace', 'bt709', '-color_range', 'tv', '-crf', '1'];
  ffmpeg(['-f', 'lavfi', '-i', picture, '-f', 'lavfi', '-i', 'anullsrc', '-t', '2', ...marked, source]);
  mkdirSync(join(folder, 'sfx'));
  ffmpeg(['-f', 'lavfi', '-i', 'sine=f=2000:r=48000:d=0.4', join(folder, 'sfx/typing_taps.wav')]);
});
afterAll(() => rmSync(folder, { recursive: true }));

type Rgb = [number, number, number];
const ORANGE: Rgb = [0xc0, 0x78, 0x30];

const job = (name: string, change: Partial<RenderJob> = {}): RenderJob =>
  renderJobOf({
    ...{ input: source, outputPath: join(folder, `${name}.mp4`), tighten: 'off', bitrate: 'high' },
    ...{ words: [{ text: 'Hello', start: 0, end: 0.5 }], resolution: '720p' },
    ...change,
  });

/** One colour for each frame, at a point given in the 1080×1920 frame. */
function coloursAt(path: string, x: number, y: number): Rgb[] {
  const spot = `crop=2:2:iw*${x}/1080:ih*${y}/1920,scale=in_color_matrix=bt709:in_range=tv:out_range=pc,format=rgb24`;
  const pixels = ffmpeg(['-i', path, '-an', '-vf', spot, '-f', 'rawvideo', '-']);
  return Array.from(
    { length: pixels.length / 12 },
    (_, frame) => [...pixels.subarray(frame * 12, frame * 12 + 3)] as Rgb,
  );
}

const near = (a: Rgb, b: Rgb): boolean => a.every((value, i) => Math.abs(value - b[i]!) <= 8);

/** A picture that is clear but for one box. */
async function drawBox(
  path: string,
  {
    width = 1080,
    height = 1920,
    box,
    colour,
    alpha = 1,
  }: { width?: number; height?: number; box: [number, number, number, number]; colour: Rgb; alpha?: number },
): Promise<string> {
  const [left, top, w, h] = box;
  const [r, g, b] = colour;
  const input = await sharp({ create: { width: w, height: h, channels: 4, background: { r, g, b, alpha } } })
    .png()
    .toBuffer();
  await sharp({ create: { width, height, channels: 4, background: '#0000' } })
    .composite([{ input, left, top }])
    .png()
    .toFile(path);
  return path;
}

/** Enough where nothing changes. */
const MOMENT = { trim: { start: 0, end: 0.2 } };

const RED: Rgb = [230, 30, 40];
const BLUE: Rgb = [40, 70, 220];

test.each(['1080p', '720p'] as const)(
  'captions come and go with their frames, in their colours, at %s',
  async (resolution) => {
    const { output } = await exportPasses(job(`captions ${resolution}`, { resolution }), {
      draw: async (_, workFolder) => {
        const band = { y: 1400, h: 202 };
        const still = async (
          index: number,
          colour: Rgb,
          start: number,
          end: number,
        ): Promise<OverlayLayer> => {
          const path = join(workFolder, `video_caption_000${index}.png`);
          await drawBox(path, { height: band.h, box: [300, 50, 480, 100], colour });
          return { png: path, start, end };
        };
        const captions = [
          await still(0, RED, 0.21, 0.7),
          await still(1, BLUE, 0.7, 1.1),
          await still(2, RED, 1.3, 1.5),
        ];
        // As in an export, whose last captions are still being drawn when the picture is begun.
        const { png } = captions[2]!;
        renameSync(png, `${png}.part`);
        setTimeout(() => renameSync(`${png}.part`, png), 500);
        return { captions, captionBand: band };
      },
    });
    const seen = coloursAt(output, 540, 1500).map((colour) =>
      near(colour, RED) ? 'r' : near(colour, BLUE) ? 'b' : near(colour, ORANGE) ? '.' : '?',
    );
    expect(seen.join('')).toBe(
      `${'.'.repeat(7)}${'r'.repeat(14)}${'b'.repeat(12)}${'.'.repeat(6)}${'r'.repeat(6)}${'.'.repeat(15)}`,
    );
  },
);

test('letters that invert the picture, clear layers and the dark band behind captions', async () => {
  const pictureLook = { ...IDENTITY_LOOK, backdrop: { on: true, strength: 0.6, size: 0.2 } };
  const title = { ...renderJobOf().title, blend: 'difference' as const };
  const captions = { ...renderJobOf().captions, position: { cx: 0.5, cy: 0.75 } };
  const { output } = await exportPasses(job('blend', { ...MOMENT, pictureLook, title, captions }), {
    draw: async (_, workFolder) => {
      const all = { start: 0, end: 2 };
      const png = await drawBox(join(workFolder, 't.png'), {
        box: [201, 303, 400, 101],
        colour: [255, 200, 0],
      });
      const wm = await drawBox(join(workFolder, 'w.png'), {
        box: [700, 900, 200, 60],
        colour: [255, 255, 255],
        alpha: 0.5,
      });
      return { title: { png, ...all }, watermark: { png: wm, ...all } };
    },
  });
  const at = (x: number, y: number): Rgb => coloursAt(output, x, y)[3]!;
  const dark = (alpha: number): Rgb => ORANGE.map((value) => value * (1 - alpha)) as Rgb;
  const wanted: [string, Rgb, Rgb][] = [
    ['inverted', at(400, 350), [255 - 0xc0, 200 - 0x78, 0x30]],
    ['half clear', at(800, 930), ORANGE.map((value) => (value + 255) / 2) as Rgb],
    ['darkest in the middle', at(540, 1440), dark(0.6)],
    ['half as dark halfway', at(540, 1344), dark(0.3)],
    ['clear above it', at(540, 1240), ORANGE],
  ];
  expect(wanted.filter(([, seen, colour]) => !near(seen, colour))).toEqual([]);
});

test('4K has four times the pixels, with the layers where they belong; a street title wears the look of the title', async () => {
  const title = { ...renderJobOf().title, enabled: false, textHex: '#123456' };
  const streetTitle = { text: 'Why?', position: { cx: 0.5, cy: 0.1 }, scale: 1 };
  const change = { trim: { start: 0, end: 0.04 }, resolution: '4k', title, streetTitle } as const;
  const { output, request } = await exportPasses(job('4k', change), {
    draw: async (_, workFolder) => {
      const png = await drawBox(join(workFolder, 's.png'), { box: [400, 100, 200, 100], colour: RED });
      return { streetTitle: { png, start: 0, end: 1 } };
    },
  });
  expect(request.streetTitle?.style?.textHex).toBe('#123456');
  expect(ffmpeg(['-i', output, '-an', '-pix_fmt', 'gray', '-f', 'rawvideo', '-'])).toHaveLength(2160 * 3840);
  const red = [396, 404, 596, 604].map((x) => near(coloursAt(output, x, 150)[0]!, RED));
  expect(red).toEqual([false, true, true, false]);
});

test('4K lays layers that were drawn at its own size pixel by pixel', async () => {
  const { output, request } = await exportPasses(
    job('4k-sharp', { trim: { start: 0, end: 0.04 }, resolution: '4k' }),
    {
      draw: async (_, workFolder) => {
        const png = join(workFolder, 'lines.png');
        const pixels = Buffer.alloc(2160 * 200 * 3).map((_, at) => (Math.floor(at / 3) % 2) * 255);
        await sharp(pixels, { raw: { width: 2160, height: 200, channels: 3 } }).toFile(png);
        return { captions: [{ png, start: 0, end: 1 }], captionBand: { y: 500, h: 100 }, pixelRatio: 2 };
      },
    },
  );
  expect(request.pixelRatio).toBe(2);
  const seen = ffmpeg(['-i', output, '-an', '-vf', 'crop=4:2:1000:1100,format=gray', '-f', 'rawvideo', '-']);
  expect([...seen.subarray(0, 4)].map((value) => Math.round(value / 255))).toEqual([0, 1, 0, 1]);
});

test('a revealed picture lies under the dark band and all text, the watermark over everything', async () => {
  const pictureLook = { ...IDENTITY_LOOK, backdrop: { on: true, strength: 1, size: 0.2 } };
  const captions = { ...renderJobOf().captions, position: { cx: 0.5, cy: 0.5 } };
  const { output } = await exportPasses(job('order', { ...MOMENT, pictureLook, captions }), {
    draw: async (_, workFolder) => {
      const layer = async (name: string, colour: Rgb, left: number) => {
        const png = join(workFolder, `${name}.png`);
        return { png: await drawBox(png, { box: [left, 660, 1080 - left, 360], colour }), start: 0, end: 2 };
      };
      return {
        ...{ reveal: [await layer('reveal', BLUE, 0)], title: await layer('title', RED, 300) },
        ...{ captions: [await layer('caption', ORANGE, 600)], watermark: await layer('wm', BLUE, 900) },
      };
    },
  });
  const seen = [150, 450, 750, 1000].map((x) => coloursAt(output, x, 958)[3]!);
  const wanted: Rgb[] = [[0, 0, 0], RED, ORANGE, BLUE];
  expect(seen.map((colour, i) => near(colour, wanted[i]!) || colour)).toEqual([true, true, true, true]);
});

test('a typing title appears letter by letter, each with its click', async () => {
  const steps = [0.1, 0.4, 0.9];
  const { output } = await exportPasses(job('typing'), {
    engineHome: folder,
    draw: async (_, workFolder) => ({
      title: await Promise.all(
        steps.map(async (start, i) => ({
          png: await drawBox(join(workFolder, `${i}.png`), {
            box: [100, 300, 200 * (i + 1), 100],
            colour: BLUE,
          }),
          ...{ start, end: steps[i + 1] ?? 1.5 },
        })),
      ),
    }),
  });
  const shownAt = [200, 400, 600].map((x) =>
    coloursAt(output, x, 350).findIndex((colour) => near(colour, BLUE)),
  );
  expect(shownAt).toEqual([3, 12, 27]);
  expect(near(coloursAt(output, 200, 350)[45]!, ORANGE)).toBe(true);
  const sound = ffmpeg(['-i', output, '-vn', '-ac', '1', '-ar', '48000', '-f', 's16le', '-']);
  const loud = (from: number, to: number): boolean =>
    new Int16Array(sound.buffer, sound.byteOffset, sound.length / 2)
      .subarray(from * 48_000, to * 48_000)
      .some((sample) => Math.abs(sample) > 4000);
  expect(steps.map((sec) => [loud(sec - 0.04, sec - 0.01), loud(sec, sec + 0.01)])).toEqual(
    steps.map(() => [false, true]),
  );
});
