/*
 * Puts captions, titles and pictures through `renderOverlays` in hidden pages and judges the saved
 * PNG files by pixels, sizes and names. One desk of pages serves the whole run, and `forgetful`
 * wraps its pages so that stills not hit before come back stale or torn: a renderer that believed
 * every capture would save wrong pictures. `captionsOf` and `outputOf` build a request and
 * `render` draws it into a folder of its own, while `captureWhole` goes round the renderer to get
 * a reference frame. The record of spoiled stills is emptied after each test; the pages and the
 * counters live on.
 */
import { mkdirSync, readdirSync } from 'node:fs';
import { basename, join } from 'node:path';
import sharp from 'sharp';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import type { HiddenPage } from '../../desktop/types.ts';
import { layerStates } from '../../shared/caption/layerStates.ts';
import { TEMPLATES } from '../../shared/looks/builtInLooks.ts';
import type { CaptionLook, StylePreset } from '../../shared/records/looks.ts';
import type { OverlayManifestOutput, OverlayOutput } from '../../shared/records/overlays.ts';
import { type OverlayDesk, openOverlayDesk } from '../../tests/drivers/overlayDesk.ts';
import { importFontFile } from '../fonts/localFonts.ts';
import { captureLayers, type LayerDraw, splitCapture } from './captureLayers.ts';
import { collectCustomFonts } from './customFonts.ts';
import { renderOverlays } from './renderOverlays.ts';

const [W, H] = [1080, 1920];
let desk: OverlayDesk;
let folders = 0;
/** Captures fail while this answers true. */
let isBroken = () => false;
/** The stills that a wrong capture has hit in this test. */
const spoiled = new Set<string>();
/**
 * Counts the wrong captures for which an earlier picture was at hand, over all pages together: odd
 * ones lose a tile, even ones become the earlier picture.
 */
let faults = 0;

/** A capture without one of the tiles in which the browser paints, from the middle of the captions. */
async function lackingTile(png: Buffer): Promise<Buffer> {
  // The offsets below count four bytes per pixel, so the capture has to carry an alpha channel.
  const { data, info } = await sharp(png).raw().toBuffer({ resolveWithObject: true });
  const [left, side] = [509, 254];
  // A capture may be lower than the tile, hence the smaller of the two heights. In a picture 1080
  // wide, row 1 is emptied from byte (1080 + 509) * 4 = 6356 up to 7372, which is 254 pixels.
  for (let row = 0; row < Math.min(side, info.height); row++)
    data.fill(0, (row * info.width + left) * 4, (row * info.width + left + side) * 4);
  return sharp(data, { raw: info }).png({ compressionLevel: 0 }).toBuffer();
}

/** Now and then a browser answers with the picture before, or with an unfinished one; these pages do it all the time. */
function forgetful(page: HiddenPage): HiddenPage {
  // These two belong to one page, while `spoiled` and `faults` are shared: a still that was
  // spoiled on one page comes out right when another page draws it again.
  let last: Buffer | undefined;
  let drawn: string[] = [];
  return {
    ...page,
    call(name, ...args) {
      // A capture doesn't say what it shows, so the keys are noted when the draw is sent; other
      // calls pass through untouched.
      if (name === '__drawLayers') drawn = (args[0] as LayerDraw).states.map(({ key }) => key);
      return page.call(name, ...args);
    },
    async capture(area) {
      if (isBroken()) throw new Error('no capture');
      // `last` keeps the true capture even when a torn one is handed out, so a stale answer is a
      // whole picture that merely belongs to another draw. That is the harder case to notice.
      const earlier = last;
      last = await page.capture(area);
      // Each still only once: else bad luck could use up all the tries of one.
      if (drawn.some((key) => spoiled.has(key))) return last;
      for (const key of drawn) spoiled.add(key);
      // A page's first capture has no earlier one, so it loses a tile and isn't counted. With a
      // single page, the next two fresh draws give a torn picture (1) and then the earlier one
      // (2).
      return earlier && ++faults % 2 === 0 ? earlier : lackingTile(last);
    },
  };
}

beforeAll(async () => {
  desk = await openOverlayDesk(forgetful);
});
// The desk is undefined when opening it failed; the optional call keeps that first error from
// being joined by a second.
afterAll(() => desk?.close());
// Runs after a failed test too, so a stubbed variable can't leak into the next one. A key that
// comes back in a later test must be spoiled anew there.
afterEach(() => {
  vi.unstubAllEnvs();
  spoiled.clear();
});

const captionsOf = (style: CaptionLook, texts: readonly string[]): OverlayOutput['caption'] => ({
  style,
  phrases: texts.map((text, at) => {
    // Phrase 0 shows from 1 to 2 s, phrase 1 from 2 to 3 s, with no gap between; the whole text
    // counts as one word.
    const span = { start: 1 + at, end: 2 + at };
    return { text, ...span, words: [{ text, ...span }] };
  }),
});
const outputOf = (patch: Partial<OverlayOutput>): OverlayOutput => ({
  ...{
    id: 'a',
    baseVideo: '/base.mp4',
    outputPath: '/out.mp4',
    playW: W,
    playH: H,
    fps: 30,
    durationSec: 999,
  },
  caption: captionsOf(TEMPLATES[0]!.config.caption, []),
  ...patch,
});
async function render(out: OverlayOutput): Promise<OverlayManifestOutput> {
  // The file names come from the id, the layer and an index, so two renders of the same id would
  // overwrite each other in one folder.
  const folder = join(desk.folder, `run${++folders}`);
  mkdirSync(folder);
  const { outputs } = await renderOverlays(desk.pages, { outputs: [out] }, folder);
  return outputs[0]!;
}

/** Captured until the picture is whole and the right one. */
async function captureWhole(draw: LayerDraw): Promise<Buffer> {
  for (;;) {
    // A null from `splitCapture` means that the capture was not usable. These pages are forgetful
    // as well, so the first try is often refused.
    const pieces = await splitCapture(await desk.pages.use([], (page) => captureLayers(page, draw)));
    if (pieces) return pieces[0]!.pixels;
  }
}

test('hundreds of stills each show the whole of their own caption, never the one before', async () => {
  const style: CaptionLook = {
    ...TEMPLATES[6]!.config.caption,
    ...{ anim: 'none', karaoke: false, shadow: 'none', textHex: '#ff0000', bgOn: false },
  };
  // The lengths run 1, 8, 15, 4, 11, 18, 7 and so on through all of 1 to 18. Neighbours always
  // differ, so a picture left from the caption before has the wrong width.
  const lengths = Array.from({ length: 200 }, (_, at) => 1 + ((at * 7) % 18));
  const { captions } = await render(
    outputOf({
      caption: captionsOf(
        style,
        lengths.map((length) => 'H'.repeat(length)),
      ),
    }),
  );
  const widths = await Promise.all(
    captions.map(
      async ({ png }) => (await sharp(png).trim().toBuffer({ resolveWithObject: true })).info.width,
    ),
  );
  // Keeps one width per length, that of its last caption; the comparison then demands the same
  // from all others of that length.
  const widthOf = new Map(lengths.map((length, at) => [length, widths[at]!]));
  expect(widths).toEqual(lengths.map((length) => widthOf.get(length)));
  const rising = [...widthOf].sort(([a], [b]) => a - b).map(([, width]) => width);
  // Equal widths alone would also hold if all pictures were the same. Each further letter must
  // therefore add more than 10 pixels.
  expect(rising.every((width, at) => at === 0 || width > rising[at - 1]! + 10)).toBe(true);
});

test('each caption has the very pixels that it has when drawn alone in a whole frame, in every built-in look', async () => {
  const words = 'we really won 42 games'.split(' ');
  const [start, end] = [1, 1 + words.length / 2];
  // Words start half a second apart and last 0.4 s, which leaves a pause of 0.1 s after each: the
  // second is spoken from 1.5 to 1.9 s.
  const spoken = words.map((text, at) => ({ text, start: 1 + at / 2, end: 1.4 + at / 2 }));
  const compare = async ({ name, config }: StylePreset) => {
    const phrases = [{ text: words.join(' '), start, end, words: spoken }];
    const out = outputOf({ id: name, caption: { style: config.caption, phrases } });
    const states = layerStates(out);
    const { captions, captionBand } = await render(out);
    // The second, middle and last still: 1, 2 and 4 of five. With a single still, 1 is filtered
    // out and 0 remains; the set drops repeats.
    for (const at of new Set(
      [1, states.length >> 1, states.length - 1].filter((one) => one < states.length),
    )) {
      const alone = await captureWhole({ out, states: [states[at]!], spread: 999 });
      const band = await sharp(captions[at]!.png).raw().toBuffer();
      const [from, to] = [captionBand!.y * W * 4, (captionBand!.y + captionBand!.h) * W * 4];
      expect(alone.subarray(from, to).equals(band), `${name} ${at}`).toBe(true);
      // Emptying the band overwrites `alone` itself, so this has to follow the comparison above.
      // Whatever is left would be ink that the band cuts off.
      expect(alone.fill(0, from, to).equals(Buffer.alloc(alone.length)), name).toBe(true);
    }
  };
  await Promise.all(TEMPLATES.map(compare));
});

test('whole frames hold the same pixels as the band, and nothing else', async () => {
  for (const look of [1, 10, 13]) {
    const out = outputOf({ caption: captionsOf(TEMPLATES[look]!.config.caption, ['we really', 'won 42']) });
    const banded = await render(out);
    vi.stubEnv('LUMVEX_OVERLAY_FULL_FRAME', '1');
    const whole = await render(out);
    // Without this the next look's `banded` would be drawn in whole frames too, and have no band
    // to compare.
    vi.unstubAllEnvs();
    const { y, h } = banded.captionBand!;
    expect(whole.captionBand).toBeNull();
    expect(whole.captions.map(({ start, end }) => [start, end])).toEqual(
      banded.captions.map(({ start, end }) => [start, end]),
    );
    for (const [at, { png }] of whole.captions.entries()) {
      const frame = await sharp(png).raw().toBuffer();
      const band = await sharp(banded.captions[at]!.png).raw().toBuffer();
      expect([frame.length, band.length]).toEqual([W * H * 4, W * h * 4]);
      const [from, to] = [y * W * 4, (y + h) * W * 4];
      expect(frame.subarray(from, to).equals(band)).toBe(true);
      expect(frame.fill(0, from, to).equals(Buffer.alloc(frame.length))).toBe(true);
    }
  }
});

test('captions whose band could not be captured are drawn again as whole frames', async () => {
  // Twice, since a page that fails is replaced once.
  let failures = 2;
  // True for the first two captures only. The count goes on below zero, so later tests need no
  // reset.
  isBroken = () => failures-- > 0;
  const { captions, captionBand } = await render(
    outputOf({
      caption: captionsOf({ ...TEMPLATES[6]!.config.caption, anim: 'none', karaoke: false }, ['one']),
    }),
  );
  expect([captionBand, (await sharp(captions[0]!.png).metadata()).height]).toEqual([null, H]);
});

test('at twice the size a caption stands in the same place, and is sharper than one scaled up', async () => {
  const caption = captionsOf({ ...TEMPLATES[6]!.config.caption, anim: 'none', shadow: 'none', bgOn: false }, [
    'Sharp words',
  ]);
  const [small, large] = [
    await render(outputOf({ caption })),
    await render(outputOf({ caption, pixelRatio: 2 })),
  ];
  // The band is told in units of the frame and not in pixels of the file, so doubling the ratio
  // leaves it alone.
  expect(large.captionBand).toEqual(small.captionBand);
  const alpha = (png: string) =>
    sharp(png)
      .resize(2 * W)
      .extractChannel(3)
      .raw()
      .toBuffer();
  const [scaled, drawn] = [await alpha(small.captions[0]!.png), await alpha(large.captions[0]!.png)];
  expect((await sharp(large.captions[0]!.png).metadata()).width).toBe(2 * W);
  const count = (pixels: Buffer, test: (value: number, at: number) => boolean) => pixels.filter(test).length;
  // Half-transparent pixels are the edges of letters; scaling up widens them, drawing at full size
  // doesn't.
  const isSoft = (value: number) => value > 16 && value < 240;
  expect(count(drawn, isSoft)).toBeLessThan(0.75 * count(scaled, isSoft));
  // Guards the place: letters that had moved would turn many pixels from empty to full, a
  // difference above 200.
  expect(count(drawn, (value, at) => Math.abs(value - scaled[at]!) > 200)).toBeLessThan(
    0.05 * count(drawn, Boolean),
  );
});

test('every file of a family is asked for, once', () => {
  const { caption, title } = TEMPLATES[0]!.config;
  const bold = { fontFamily: 'Own', fontFile: '/bold.ttf' };
  // Three uses name the family "Own", but with two files: telling fonts apart by family alone
  // would lose the italic one.
  const style = { ...caption, ...bold, emphasisFontFamily: 'Own', emphasisFontFile: '/italic.ttf' };
  const out = outputOf({
    caption: captionsOf(style, []),
    title: { style: { ...title, ...bold }, text: 'Hi' },
  });
  expect(collectCustomFonts({ outputs: [out] }).map(({ file }) => file)).toEqual([
    '/bold.ttf',
    '/italic.ttf',
  ]);
});

test('the manifest names every layer, in whole frames', async () => {
  const picture = join(desk.folder, 'picture.png');
  await sharp({ create: { width: 60, height: 40, channels: 4, background: '#e0a060' } }).toFile(picture);
  const position = { cx: 0.5, cy: 0.4 };
  const out = outputOf({
    durationSec: 3,
    title: { style: { ...TEMPLATES[0]!.config.title, anim: 'typewriter' }, text: 'Hi you' },
    streetTitle: { text: 'Why?', position, scale: 1 },
    watermark: { png: picture, text: '', position: { cx: 0.9, cy: 0.9 }, opacity: 0.5, scale: 2 },
    imageReveal: { png: picture, transition: 'zoomIn', holdSec: null, position, scale: 1 },
  });
  const made = await render(out);
  const title = [made.title].flat();
  expect(title.map((layer) => basename(layer!.png))).toEqual(
    [0, 1, 2, 3, 4].map((at) => `a_title_000${at}.png`),
  );
  expect(made).toMatchObject({
    ...{ id: 'a', baseVideo: '/base.mp4', outputPath: '/out.mp4', captions: [], captionBand: null },
    streetTitle: { start: 0, end: 3 },
    watermark: { start: 0, end: 3 },
  });
  const inkOf = async (path: string) => {
    const { data, info } = await sharp(path).raw().toBuffer({ resolveWithObject: true });
    expect([info.width, info.height]).toEqual([W, H]);
    // Counts the pixels whose alpha byte, the last of four, isn't zero.
    return data.filter((value, byte) => byte % 4 === 3 && value > 0).length;
  };
  const typed = await Promise.all(title.map((layer) => inkOf(layer!.png)));
  // The set drops equal counts, so this holds only if every typed still has more ink than the one
  // before.
  expect(typed).toEqual([...new Set(typed)].sort((a, b) => a - b));
  // The picture of 60 by 40 at scale 2 covers 120 by 80 pixels, and half opacity still counts as
  // ink.
  expect(await inkOf(made.watermark!.png)).toBe(120 * 80);
  const settled = made.reveal.find(({ end }) => end === 3)!;
  expect(await inkOf(settled.png)).toBeGreaterThan(900 * 600);
  expect(await inkOf(made.streetTitle!.png)).toBeGreaterThan(1000);
});

test('a cancel ends the drawing soon and leaves nothing that still writes', async () => {
  const texts = Array.from({ length: 2000 }, (_, at) => `word ${at}`);
  const folder = join(desk.folder, 'cancelled');
  mkdirSync(folder);
  // Tied to the files and not to a clock, so the cancel falls in the middle of the drawing on a
  // fast or slow machine.
  const isOver = () => readdirSync(folder).length > 5;
  const caption = captionsOf(TEMPLATES[0]!.config.caption, texts);
  const drawing = renderOverlays(desk.pages, { outputs: [outputOf({ caption })] }, folder, {
    isOver,
    onPlanned: async () => {},
    onAbandoned: async () => {},
  });
  await expect(drawing).rejects.toThrow('cancelled');
  const left = readdirSync(folder).length;
  expect(left).toBeLessThan(30);
  // Takes a turn on the pages after the failure; a drawing still under way could add a file by
  // then.
  await desk.pages.use([], async () => {});
  expect(readdirSync(folder)).toHaveLength(left);
});

test.each(['../a', 'a/b', 'a\\b', 'c:a', 'a\0'])('the id %j never becomes a file name', async (id) => {
  // Names are made per picture, and `outputOf` has no captions: without the title nothing would
  // need one.
  const title = { style: TEMPLATES[0]!.config.title, text: 'Hi' };
  await expect(render(outputOf({ id, title }))).rejects.toThrow('file name');
});

test('an imported font is the one that is drawn', async () => {
  const { fontName, file } = importFontFile(desk.folder, join(desk.folder, 'engine/fonts/Anton-Regular.ttf'));
  const widthIn = async (font: Partial<CaptionLook>) => {
    // Only the font differs between the two renders, so the trimmed widths can be compared.
    const style = { ...TEMPLATES[0]!.config.caption, anim: 'none', shadow: 'none', ...font } as const;
    const { captions } = await render(outputOf({ caption: captionsOf(style, ['HHHHHHHHHH']) }));
    return (await sharp(captions[0]!.png).trim().toBuffer({ resolveWithObject: true })).info.width;
  };
  // Under a name that no preset font has: the narrow letters can only come from the file.
  const fontFamily = `My ${fontName}`;
  expect(await widthIn({ fontFamily, fontFile: file })).toBeLessThan(0.8 * (await widthIn({ fontFamily })));
});

test('a font that is gone fails the export with its name', async () => {
  // The path holds no font. Fonts are loaded before the first output is drawn, so the export fails
  // there.
  const style = { ...TEMPLATES[0]!.config.caption, fontFamily: 'Lost Font', fontFile: '/etc/hostname' };
  await expect(render(outputOf({ caption: captionsOf(style, ['hi']) }))).rejects.toThrow('"Lost Font"');
});
