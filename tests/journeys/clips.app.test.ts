import { cpSync, readdirSync, readFileSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { ClipMetadata, ClipsProject } from '../../shared/records/clipsProject.ts';
import { aboutVideo, UNTAGGED } from '../drivers/aboutVideo.ts';
import { dragBy, greyGrid, openRecording, previewGrid, savedRecord } from '../drivers/window/clipsWindow.ts';
import { click, named, overflowing, pressKeys, texts } from '../drivers/window/editorWindow.ts';
import { type ExportWindow, MAIN_BUTTON, openExportWindow } from '../drivers/window/exportWindow.ts';
import { INTERVIEW } from '../fixtures/interview.ts';
import { spokenFootage } from '../fixtures/spokenFootage.ts';

const LONG = { timeout: 600_000 };
let desk: ExportWindow;
let recording: string;
const barriers: string[] = [];

const page = () => desk.app().page;
const soon = <T>(read: () => T | Promise<T>) =>
  expect.poll(read, { timeout: LONG.timeout / 4, interval: 50 });
const text = async (selector: string) => (await texts(page(), selector))[0];
const count = (selector: string) => page().$$eval(selector, (elements) => elements.length);
const press = async (selector: string) => (await page().waitForSelector(selector, LONG))!.click();
const record = (): Promise<ClipsProject> => savedRecord(desk.app());
const bounds = async () =>
  (await text('[data-bounds]'))!.split(' – ').map(Number.parseFloat) as [number, number];

const SELECTED = '[data-card][data-selected]';
const BOX = '[data-monitor] fieldset';
const PIN = '[data-lane=pins] [aria-pressed]';

/** Looks at the screen small and large, dark and light. */
async function inspect(name: string): Promise<void> {
  for (const [width, height] of [
    [1040, 680],
    [1920, 1080],
  ] as const) {
    await page().setViewport({ width, height });
    barriers.push(...(await desk.inspect(`clips-${name}-${width}`)));
    expect(await overflowing(page())).toEqual([]);
  }
}

async function rename(title: string): Promise<void> {
  await (await page().waitForSelector(`${SELECTED} [title="Double-click to rename"]`))!.click({ count: 2 });
  await page().type(named('Clip title'), title);
  await pressKeys(page(), 'Enter');
}

beforeAll(async () => {
  const [footage, window] = await Promise.all([
    spokenFootage({ sentences: INTERVIEW, frameRate: 10 }),
    openExportWindow(),
  ]);
  desk = window;
  recording = desk.at('Founder talk.mp4');
  cpSync(footage.path, recording);
}, LONG.timeout);
afterAll(() => desk[Symbol.asyncDispose]());

test('a recording is priced, and its clips appear while it is listened to', LONG, async () => {
  await page().waitForSelector('::-p-text(Drop a recording)');
  await inspect('empty');
  await openRecording(desk.app(), recording);
  // Nobody's lips move in a photo: left to itself, the engine would split the frame at will.
  await press('[aria-label="People in this video"] ::-p-text(1)');
  await soon(() => text(MAIN_BUTTON)).toMatch(/^Find clips · \d+ tokens$/);
  const price = Number(/\d+/.exec((await text(MAIN_BUTTON))!));
  const before = await desk.balance();
  await press(MAIN_BUTTON);
  await page().waitForSelector('[aria-label=Clips] [aria-busy]', LONG);
  if (process.env.TESSARY_SHOTS) await inspect('listening');
  await page().waitForSelector(BOX, LONG);
  expect(await count('[data-card]')).toBeGreaterThan(1);
  await soon(desk.balance).toBe(before - price);
  await inspect('results');
});

test(
  'a clip is trimmed to a word, split, renamed and added by hand, each as one undo step',
  LONG,
  async () => {
    const { words, highlights: found } = await record();
    const [start, end] = await bounds();
    await dragBy(page(), '[data-edge=end]', -60, 0);
    const trimmed = (await record()).highlights[0]!;
    expect([trimmed.start, trimmed.end < end - 1]).toEqual([found[0]!.start, true]);
    expect(words.flatMap((word) => [word.start, word.end])).toContain(trimmed.end);

    await click(page(), 'Replay');
    await click(page(), 'Pause');
    await pressKeys(page(), 'Shift+ArrowRight', 's');
    await rename('Forty people');
    await click(page(), 'Add clip here');
    expect(await count('[data-card]')).toBe(found.length + 2);
    expect(await text(SELECTED)).toMatch(/By hand.*No title/);
    await pressKeys(page(), ...Array<string>(4).fill('Control+z'));
    expect((await record()).highlights).toEqual(found);
    await pressKeys(page(), ...Array<string>(3).fill('Control+Shift+z'));
    await press(`[data-card="${found[0]!.id}"] [title="Double-click to rename"]`);
    expect([await text(SELECTED), (await bounds())[0]]).toEqual([
      expect.stringContaining('Forty people'),
      start,
    ]);
  },
);

test('a double-click presses a button once', LONG, async () => {
  const clips = await count('[data-card]');
  for (const [button, changed, total] of [
    ['[data-card] [title="Delete clip"]', '[data-card]', clips - 1],
    ['[data-card] [title^="Approve this"]', '[data-card][data-status=approved]', 1],
    ['::-p-text(Add clip here)', '[data-card]', clips + 1],
  ] as const) {
    await (await page().waitForSelector(button))!.click({ count: 2 });
    expect(await count(changed), button).toBe(total);
    await pressKeys(page(), 'Control+z');
  }
  // The first press selects the card, which is cut off under its title.
  const title = (await page().waitForSelector(`${SELECTED} [title="Double-click to rename"]`))!;
  await press('[data-card]:not([data-selected]) [title="Double-click to rename"]');
  await page().setViewport({ width: 1040, height: 480 });
  await title.evaluate((element) => element.scrollIntoView({ block: 'end' }));
  await title.click({ count: 2 });
  await page().waitForSelector(named('Clip title'));
  await pressKeys(page(), 'Escape');
  await page().setViewport({ width: 1920, height: 1080 });
  await (await page().waitForSelector('::-p-text(Start over)'))!.click({ count: 2 });
  await click(page(), 'Keep working');
});

test('Undo stays under the pointer while the main button changes, and each press counts', LONG, async () => {
  const approved = () => count('[data-card][data-status=approved]');
  const undo = (await page().waitForSelector(named('Undo')))!;
  const place = await undo.boundingBox();
  for (const approve of await page().$$('[data-card] [title^="Approve this"]')) await approve.click();
  expect(await text(MAIN_BUTTON)).not.toMatch(/^Look again/);
  expect(await undo.boundingBox()).toEqual(place);
  const total = await approved();
  await undo.click({ count: total });
  expect([total > 1, await approved()]).toEqual([true, 0]);
});

test('a box is dragged, the frame is split and a pin is moved', LONG, async () => {
  const { id, start } = (await record()).highlights[0]!;
  const segments = async () => (await record()).layouts![id]!.segments;
  await click(page(), 'Got it');
  await dragBy(page(), BOX, -2000, 0);
  expect((await segments())[0]!.regions).toMatchObject([{ mode: 'manual', keyframes: [{ x: 0 }] }]);

  await pressKeys(page(), 'ArrowRight', 'ArrowRight');
  await click(page(), 'Show 2 people');
  await soon(() => texts(page(), BOX)).toEqual(['Top', 'Bottom']);
  await page().waitForSelector(PIN);
  const pinSec = async () =>
    (await segments()).find(({ layout }) => layout === 'split')!.regions[0]!.keyframes[0]!.t;
  const before = await pinSec();
  await dragBy(page(), PIN, 12, 0);
  expect(await pinSec()).toBeGreaterThan(before);
  expect((await segments()).find(({ layout }) => layout === 'split')!.start).toBeCloseTo(start + 2, 0);
  await inspect('framing');
});

test(
  'two approved clips are exported as previewed; a failed batch is tried again and paid once',
  LONG,
  async () => {
    const [first, second] = (await record()).highlights;
    await press(`[data-card="${second!.id}"] [title="Double-click to rename"]`);
    await dragBy(page(), '[data-edge=end]', -2000, 0);
    await pressKeys(page(), 'a');
    await press(`[data-card="${first!.id}"] [title="Double-click to rename"]`);
    await pressKeys(page(), 'a');
    await soon(() => text(MAIN_BUTTON)).toMatch(/^Export 2 · \d+ tokens$/);
    const price = Number(/(\d+) tokens/.exec((await text(MAIN_BUTTON))!)![1]);
    const before = await desk.balance();

    // With Tighten off a moment of the clip is the same moment of the video.
    await press(MAIN_BUTTON);
    await press('dialog [aria-label="Tighten speech"] ::-p-text(Off)');
    renameSync(recording, `${recording}.away`);
    // The second press opens the dialog again, before the export starts and closes it.
    await pressKeys(page(), 'Enter', 'Enter');
    await soon(() => text('[aria-label=Exports] [role=alert]')).toContain(
      `2 clips did not export. ${price} tokens were handed back.`,
    );
    expect(await count('dialog')).toBe(0);
    renameSync(`${recording}.away`, recording);
    await inspect('failed');
    await click(page(), 'Try those again');
    await page().waitForSelector('[data-export=running]');
    if (process.env.TESSARY_SHOTS) await inspect('exporting');
    await soon(() => count('[data-export=done]')).toBe(2);
    await soon(desk.balance).toBe(before - price);
    await inspect('exported');

    const folder = await page().evaluate(() => window.lumvex.outputDir());
    await soon(() =>
      readdirSync(folder)
        .map((name) => name.replace(/(?<=-02).*(?=\.)/, ''))
        .sort(),
    ).toEqual(
      ['01-Forty people.json', '01-Forty people.mp4', '02.json', '02.mp4'].map(
        (name) => `Founder talk-${name}`,
      ),
    );
    const stem = join(folder, 'Founder talk-01-Forty people');
    const metadata = JSON.parse(readFileSync(`${stem}.json`, 'utf8')) as ClipMetadata;
    expect(metadata).toMatchObject({
      title: 'Forty people',
      source: 'Founder talk.mp4',
      sourceStartSec: first!.start,
    });
    expect(aboutVideo(`${stem}.mp4`)).toMatchObject(UNTAGGED);

    // One second in a single frame shows, at three the split.
    for (const [sec, steps] of [
      [1, 1],
      [3, 2],
    ] as const) {
      await pressKeys(page(), ...Array<string>(steps).fill('ArrowRight'));
      const shown = await previewGrid(page());
      const made = greyGrid(['-ss', `${sec}`, '-i', `${stem}.mp4`]);
      // The median, since the export has title and captions on it.
      const differences = [...shown].map((grey, i) => Math.abs(grey - made[i]!)).sort((a, b) => a - b);
      expect(differences[differences.length >> 1]).toBeLessThan(12);
    }
  },
);

test('a clip that is opened in Edit keeps its words, and is priced without them', LONG, async () => {
  const { start, end } = (await record()).highlights[0]!;
  const question = { mode: 'edit', durationSec: Math.round(end - start), reuseTranscript: true };
  const prices = await Promise.all(
    [true, false].map(
      async (reuseTitle) =>
        (await desk.person.ask('/api/jobs/estimate', { ...question, reuseTitle })).body.totalTokens,
    ),
  );
  await press(`${SELECTED} [aria-label="Open this clip in Edit"]`);
  await soon(() => text(MAIN_BUTTON)).toMatch(new RegExp(`^Export · (${prices.join('|')}) tokens$`));
  expect(await text('[data-stage]')).toContain('Forty people');
  await click(page(), 'Clips');
});

test(
  'a rename just before the window closes is there again, and no further search takes it away',
  LONG,
  async () => {
    const before = await record();
    await rename('Last words');
    await page().close({ runBeforeUnload: true });
    // The clip that lies in Edit.
    await press('[role=alertdialog] button::-p-text(Discard)');
    await desk.app().host.exited;
    await desk.launchAgain();
    await openRecording(desk.app(), recording);
    await soon(() => text(SELECTED)).toContain('Last words');
    expect(await record()).toMatchObject({ words: before.words, layouts: before.layouts });

    for (const _ of [0, 1]) await press('[data-approved]');
    const kept = (await record()).highlights;
    await soon(() => text(MAIN_BUTTON)).toMatch(/^Look again · /);
    const foundNoneIn = async (place: string) =>
      (await texts(page(), '[role=status]')).some((line) =>
        line?.match(`^No other moments stand out in ${place}\\. \\d+ tokens? \\w+ handed back\\.$`),
      );
    const search = async (place: string) => {
      const [{ runSeq }, balance] = [await record(), await desk.balance()];
      await press(MAIN_BUTTON);
      await soon(async () => (await record()).runSeq > runSeq || (await foundNoneIn(place))).toBe(true);
      if (await foundNoneIn(place)) expect(await desk.balance()).toBe(balance);
    };
    await dragBy(page(), '[aria-label="End of the stretch to analyse"]', -300, 0);
    await search('the search range');
    await click(page(), 'Whole recording');
    // Every search finds other moments, until one finds none.
    while (!(await foundNoneIn('this recording'))) await search('this recording');
    await inspect('nothing-left');
    const after = await record();
    expect(after.highlights).toEqual(expect.arrayContaining(kept));
    expect(after.layouts).toMatchObject(before.layouts!);
    expect(barriers).toEqual([]);
    expect(desk.app().host.log()).not.toContain('LMX-SYS');
  },
);
