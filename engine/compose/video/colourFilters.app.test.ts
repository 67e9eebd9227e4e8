import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { IDENTITY_LOOK, lookPreset } from '../../../shared/looks/pictureLook.ts';
import type { PictureLook } from '../../../shared/records/looks.ts';
import { createFfmpeg } from '../../ffmpeg/ffmpeg.ts';
import { createPassTimer } from '../../protocol/passTimer.ts';
import { type ColourFilters, colourFilters } from './colourFilters.ts';

const folder = mkdtempSync(join(tmpdir(), 'colours-'));
afterAll(() => rmSync(folder, { recursive: true }));

const ffmpeg = createFfmpeg({
  engineHome: folder,
  signal: new AbortController().signal,
  timer: createPassTimer('test'),
});

type Rgb = [number, number, number];
const PATCHES: Rgb[] = [
  [200, 60, 40],
  [40, 160, 90],
  [50, 80, 210],
  [230, 200, 170],
  [128, 128, 128],
  [30, 28, 35],
];
const PATCH = 32;

const facts = {
  matrix: 'bt709',
  transfer: 'bt709',
  fullRange: false,
  pixelFormat: 'yuv420p',
};

/** The middle of each patch after the filters, as a player would show it. */
async function seen(
  { tell, change }: ColourFilters,
  prepare = 'scale=out_color_matrix=bt709:out_range=tv,format=yuv420p',
) {
  const colours = PATCHES.map(
    ([r, g, b], i) =>
      `color=0x${Buffer.from([r, g, b]).toString('hex')}:s=${PATCH}x${PATCH}:r=1,format=rgb24[c${i}]`,
  );
  const side = PATCHES.map((_, i) => `[c${i}]`).join('');
  const chain = [`${side}hstack=${PATCHES.length}`, prepare, ...tell, ...change];
  const show = [
    'scale=in_color_matrix=bt709:in_range=tv:out_range=pc:flags=accurate_rnd+full_chroma_int',
    'format=rgb24',
  ];
  const chunks: Buffer[] = [];
  await ffmpeg.run(
    [
      ...['-filter_complex', `${colours.join(';')};${[...chain, ...show].join(',')}`],
      ...['-frames:v', '1', '-f', 'rawvideo', 'pipe:1'],
    ],
    { onData: (chunk) => void chunks.push(chunk) },
  );
  const pixels = Buffer.concat(chunks);
  return PATCHES.map((_, i) => {
    const at = ((PATCH / 2) * PATCH * PATCHES.length + i * PATCH + PATCH / 2) * 3;
    return [...pixels.subarray(at, at + 3)] as Rgb;
  });
}

/** What the stage's filters make of a colour: brightness, contrast, saturate, then the fill. */
function onStage(rgb: Rgb, { exposure, contrast, saturation: s, fill }: PictureLook): Rgb {
  const limit = (value: number) => Math.min(1, Math.max(0, value));
  const lit = rgb.map((value) => limit(limit((value / 255) * exposure) * contrast + 0.5 - contrast / 2));
  const grey = 0.213 * lit[0]! + 0.715 * lit[1]! + 0.072 * lit[2]!;
  const graded = lit.map((value) => limit(grey + (value - grey) * s));
  if (!fill.on) return graded.map((value) => value * 255) as Rgb;
  return graded.map((value, i) => {
    const colour = Number.parseInt(fill.hex.slice(1 + i * 2, 3 + i * 2), 16) / 255;
    const o = fill.opacity;
    const middle = (1 - o) * 0.5 + o * colour;
    const filled = {
      normal: (1 - o) * value + o * colour,
      multiply: (1 - o + o * colour) * value,
      screen: (1 - o * colour) * value + o * colour,
      overlay: value < 0.5 ? value * 2 * middle : middle + (value * 2 - 1) * (1 - middle),
    }[fill.mode];
    return filled * 255;
  }) as Rgb;
}

const furthest = (a: Rgb[], b: Rgb[]): number =>
  Math.max(...a.flatMap((rgb, i) => rgb.map((value, at) => Math.abs(value - b[i]![at]!))));

test.each([
  ...(['darken', 'moody', 'warm', 'cool', 'bw', 'pop'] as const).map(
    (key) => [key, lookPreset(IDENTITY_LOOK, key)] as const,
  ),
  ['screen', { ...IDENTITY_LOOK, fill: { on: true, hex: '#204060', opacity: 0.5, mode: 'screen' } }] as const,
  [
    'normal',
    {
      ...IDENTITY_LOOK,
      exposure: 1.6,
      contrast: 0.5,
      fill: { on: true, hex: '#FF0000', opacity: 0.3, mode: 'normal' },
    },
  ] as const,
])('the export grades %s as the stage shows it', async (_, look) => {
  const wanted = PATCHES.map((rgb) => onStage(rgb, look as PictureLook));
  expect(furthest(await seen(colourFilters(facts, look as PictureLook)), wanted)).toBeLessThanOrEqual(4);
});

test('colours stay what they are, however the source stores them', async () => {
  const stored = {
    'full range': [
      'scale=out_color_matrix=bt709:out_range=pc,format=yuvj420p',
      { ...facts, fullRange: true, pixelFormat: 'yuvj420p' },
    ],
    'BT.601': [
      'scale=out_color_matrix=smpte170m:out_range=tv,format=yuv420p',
      { ...facts, matrix: 'smpte170m' },
    ],
    RGB: ['format=bgr0', { ...facts, matrix: 'gbr', pixelFormat: 'bgr0' }],
    '10 bits': [
      'scale=out_color_matrix=bt709:out_range=tv,format=yuv420p10',
      { ...facts, pixelFormat: 'yuv420p10le' },
    ],
  } as const;
  const off = await Promise.all(
    Object.entries(stored).map(async ([name, [prepare, source]]) => [
      name,
      furthest(await seen(colourFilters(source, null), prepare), PATCHES) <= 4,
    ]),
  );
  expect(off).toEqual(Object.keys(stored).map((name) => [name, true]));
});

test('a look that leaves levels alone also holds for 10 bits', async () => {
  const look = { ...IDENTITY_LOOK, saturation: 0 };
  const deep = colourFilters({ ...facts, pixelFormat: 'yuv420p10le' }, look);
  const result = await seen(deep, 'scale=out_color_matrix=bt709:out_range=tv,format=yuv420p10');
  expect(
    furthest(
      result,
      PATCHES.map((rgb) => onStage(rgb, look)),
    ),
  ).toBeLessThanOrEqual(4);
});

test('HDR footage comes out neither washed out nor burnt', async () => {
  const hlg =
    'zscale=min=gbr:rin=full:tin=709:pin=709:npl=203:t=arib-std-b67:p=2020:m=2020_ncl:r=limited,format=yuv420p10';
  const source = { ...facts, matrix: 'bt2020nc', transfer: 'arib-std-b67', pixelFormat: 'yuv420p10le' };
  const result = await seen(colourFilters(source, null), `format=gbrp,${hlg}`);
  expect(furthest(result, PATCHES)).toBeLessThanOrEqual(15);
});
