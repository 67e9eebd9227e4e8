import sharp from 'sharp';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type CaptionLayerState, layerStates } from '../../shared/caption/layerStates.ts';
import { MARK_PX, readMark } from '../../shared/caption/presentMark.ts';
import { TEMPLATES } from '../../shared/looks/builtInLooks.ts';
import type { CaptionLook, PresetConfig } from '../../shared/records/looks.ts';
import type { OverlayOutput } from '../../shared/records/overlays.ts';
import { type OpenOverlay, openOverlayPage } from '../../tests/drivers/overlayPage.ts';
import type { DrawRequest } from './drawLayers.ts';

const [W, H] = [1080, 1920];
let single: OpenOverlay & { close(): Promise<void> };
let stack: OpenOverlay & { close(): Promise<void> };

beforeAll(async () => {
  [single, stack] = await Promise.all([openOverlayPage(), openOverlayPage()]);
  await single.page.setViewport({ width: W, height: H + MARK_PX });
});
afterAll(() => Promise.all([single?.close(), stack?.close()]));

const outputOf = ({ caption, title }: PresetConfig, text: string, patch = {}): OverlayOutput => {
  const words = text.split(' ').map((word, at) => ({ text: word, start: 1 + at / 2, end: 1.4 + at / 2 }));
  return {
    id: 'a',
    baseVideo: '',
    outputPath: '',
    playW: W,
    playH: H,
    fps: 30,
    durationSec: 99,
    caption: { style: caption, phrases: [{ text, start: 1, end: 1 + words.length / 2, words }] },
    title: { style: title, text },
    ...patch,
  };
};
const captionsOf = (out: OverlayOutput) =>
  layerStates(out).filter((state): state is CaptionLayerState => state.kind === 'caption');
const pixels = async (page: OpenOverlay, height: number) =>
  sharp(await page.capture(W, height))
    .raw()
    .toBuffer();

let lastMark = 7_000_000;
const draw = (page: OpenOverlay, request: Pick<DrawRequest, 'out' | 'states'> & Partial<DrawRequest>) =>
  page.call('__drawLayers', { mark: ++lastMark, maxRows: 3000, spread: 1, ...request });

test('each layer of a stack has the very pixels that it has alone in a whole frame, for every built-in look', async () => {
  for (const { name, config } of TEMPLATES) {
    const out = outputOf(config, 'we really won 42 games');
    const all = captionsOf(out);
    const states = [all[1], all.at(-1)].filter((state) => state !== undefined);
    const { top, height, count } = await draw(stack, { out, states });
    await stack.page.setViewport({ width: W, height: count * height + MARK_PX });
    const stacked = await pixels(stack, count * height + MARK_PX);
    expect([count, readMark(stacked, W, count * height)], name).toEqual([states.length, lastMark]);

    for (const [at, state] of states.entries()) {
      expect(await draw(single, { out, states: [state], spread: 999 }), name).toMatchObject({ height: H });
      const frame = await pixels(single, H + MARK_PX);
      expect(readMark(frame, W, H), name).toBe(lastMark);
      const rows = frame.subarray(top * W * 4, (top + height) * W * 4);
      expect(rows.equals(stacked.subarray(at * rows.length, (at + 1) * rows.length)), name).toBe(true);
      expect(rows.some((value, byte) => byte % 4 === 3 && value > 10)).toBe(true);
      const isClear = (from: number, to: number) =>
        frame.subarray(from * W * 4, to * W * 4).every((value) => value === 0);
      expect([isClear(0, top), isClear(top + height, H)], name).toEqual([true, true]);
    }
  }
});

/** How far the drawn boxes reach, in page pixels. */
const reach = (page: OpenOverlay) =>
  page.page.evaluate(() => {
    const parts = [...document.querySelectorAll('.overlay *')].map((part) => part.getBoundingClientRect());
    return {
      left: Math.min(...parts.map(({ left }) => left)),
      top: Math.min(...parts.map(({ top }) => top)),
      right: Math.max(...parts.map(({ right }) => right)),
      bottom: Math.max(...parts.map(({ bottom }) => bottom)),
    };
  });

test.each([
  ['300 letters', 'people keep asking how it works so '.repeat(9).slice(0, 300)],
  ['one word of 300 letters', 'W'.repeat(300)],
  ['emoji and right-to-left words', 'هذا القط يحب الحليب كثيرا שלום עולם 👨‍👩‍👧 🔥 hello'],
])('%s stay inside the frame in every built-in look', async (_, text) => {
  for (const { name, config } of TEMPLATES) {
    const out = outputOf(config, text);
    const title = layerStates(out).findLast(({ kind }) => kind === 'title')!;
    for (const ls of [title, captionsOf(out).at(-1)!]) {
      await draw(single, { out, states: [ls], spread: 999 });
      const { left, top, right, bottom } = await reach(single);
      expect(Math.min(left, top, W - right, H - bottom), `${name} ${ls.kind}`).toBeGreaterThanOrEqual(0);
    }
  }
});

test('a right-to-left word keeps its place while it moves', async () => {
  const style: CaptionLook = { ...TEMPLATES[1]!.config.caption, emojiOn: false };
  const out = outputOf({ ...TEMPLATES[1]!.config, caption: style }, 'هذا القط يحب');
  const leftOfFirst = async (ls: CaptionLayerState) => {
    await draw(single, { out, states: [ls] });
    return single.page.evaluate(
      () => document.querySelector('.cap-box span span')!.getBoundingClientRect().right,
    );
  };
  const states = captionsOf(out);
  const [moving, resting] = [states.find(({ pose }) => pose)!, states.find(({ pose }) => !pose)!];
  expect(Math.abs((await leftOfFirst(moving)) - (await leftOfFirst(resting)))).toBeLessThan(20);
});

test('a street title and a reveal picture too large for the frame are fitted into it', async () => {
  const picture = await sharp({ create: { width: 30, height: 90, channels: 4, background: '#e0a060' } })
    .png()
    .toBuffer();
  const position = { cx: 0.95, cy: 0.02 };
  const out = outputOf(TEMPLATES[13]!.config, 'x', {
    title: undefined,
    streetTitle: { text: 'What would you do with a million dollars?', position, scale: 3 },
    imageReveal: { png: 'a.png', transition: 'fadeIn', holdSec: null, position, scale: 3 },
  });
  const states = layerStates(out);
  const revealDataUrl = `data:image/png;base64,${picture.toString('base64')}`;
  for (const ls of [states[0]!, states.findLast(({ kind }) => kind === 'reveal')!]) {
    await draw(single, { out, states: [ls], revealDataUrl, spread: 999 });
    const { left, top, right, bottom } = await reach(single);
    expect(Math.min(left, top, W - right, H - bottom)).toBeGreaterThan(-4);
    expect(right - left).toBeGreaterThan(500);
  }
});

test('a font file that is none fails its registration', async () => {
  const broken = single.call('__registerCustomFonts', [{ family: 'Broken', file: '/etc/hostname' }]);
  await expect(broken).rejects.toThrow();
});
