import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { JSHandle, Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { setCut } from '../../shared/cuts/wordEdits.ts';
import { decodePresets, encodePresets } from '../../shared/looks/shareCode.ts';
import { EMPTY_EDITS } from '../../shared/records/words.ts';
import { launchApp, type TestApp } from '../drivers/app.ts';
import { startBackend, type TestBackend } from '../drivers/backend.ts';
import { engineProgram } from '../drivers/engineProgram.ts';
import { makeNumberedVideo, numbersIn } from '../drivers/numberedVideo.ts';
import {
  barriers,
  click,
  focusedName,
  overflowing,
  pressKeys,
  texts,
} from '../drivers/window/editorWindow.ts';
import { exportTo, openOnStage, type StageStores, showMoment } from '../drivers/window/stage.ts';
import { spokenFootage } from '../fixtures/spokenFootage.ts';

const TALK = [
  'What was the biggest mistake you ever made?',
  'I hired forty people in three months.',
  'By the end of the year, we had lost two million dollars.',
  'Today I would wait much longer.',
];
const [CAPTION, TITLE, WATERMARK] = ['[data-overlay=caption]', '[data-overlay=title]', '[data-overlay=wm]'];

const folder = mkdtempSync(join(tmpdir(), 'tessary-stage-'));
let backend: TestBackend;
let app: TestApp;
let page: Page;
let stores: JSHandle<StageStores>;

beforeAll(async () => {
  backend = await startBackend({ engineProgram: await engineProgram() });
  const { email, password } = await backend.createAccount();
  const env = {
    LUMVEX_API_ORIGIN: backend.origin,
    LUMVEX_ADMIN_EMAIL: email,
    LUMVEX_ADMIN_PASSWORD: password,
  };
  const [numbered, clip] = [join(folder, 'numbered.mp4'), join(folder, 'talk.mp4')];
  makeNumberedVideo(numbered, { sec: 15, sound: null });
  const talk = await spokenFootage({ width: 160, height: 90, seconds: 15, sentences: TALK });
  const streams = ['-map', '0:v', '-map', '1:a', '-c', 'copy'];
  execFileSync('ffmpeg', ['-v', 'error', '-i', numbered, '-i', talk.path, ...streams, clip]);
  app = await launchApp({ env });
  page = app.page;
  page.setDefaultTimeout(0);
  stores = await openOnStage(app, clip);
  await click(page, 'Follow the speaker');
});

afterAll(async () => {
  await app.close();
  await backend.remove();
  rmSync(folder, { recursive: true });
});

const soon = <T>(read: () => Promise<T>) => expect.poll(read, { interval: 20 });
const press = (title: string) => page.locator(`[title^="${title}"]`).click();
const count = (selector: string) => page.$$eval(selector, ({ length }) => length);
const editor = () => stores.evaluate(({ editor }) => JSON.parse(JSON.stringify(editor.getState())));
const heardWords = () =>
  stores.evaluate(({ previews }) => Object.values(previews.getState().byClip)[0]!.words);

async function drag(selector: string, dx: number, dy: number): Promise<void> {
  const { x, y } = await (await page.$(selector))!.clickablePoint();
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x + dx, y + dy, { steps: 4 });
  await page.mouse.up();
}

test('a spoken clip plays with its words lighting in turn, and its title typing with clicks', async () => {
  await press('Apply the Skyline look');
  await stores.evaluate(({ editor }) => editor.getState().setCaption({ karaoke: true }));
  const seen = await page.evaluateHandle(
    (caption, title) => {
      const seen = { lit: [] as string[], untyped: new Set<number>(), clicks: 0 };
      const { start } = AudioBufferSourceNode.prototype;
      AudioBufferSourceNode.prototype.start = function (...when) {
        seen.clicks++;
        start.apply(this, when);
      };
      const textOf = (selector: string) =>
        [...document.querySelectorAll(selector)].map((part) => part.textContent);
      new MutationObserver(() => {
        for (const word of textOf(`${caption}:not([data-ghost]) [data-lit]`))
          if (!seen.lit.includes(word)) seen.lit.push(word);
        seen.untyped.add(textOf(`${title} span[style*=hidden]`).join('').length);
      }).observe(document.querySelector('[data-stage]')!, {
        subtree: true,
        childList: true,
        attributes: true,
      });
      // Slowly, so that a busy machine still draws some frames of each word.
      document.querySelector('video')!.playbackRate = 0.5;
      return seen;
    },
    CAPTION,
    TITLE,
  );
  await click(page, 'Play');
  await page.waitForFunction(() => document.querySelector('video')!.currentTime > 2.2);
  await click(page, 'Pause');
  await page.$eval('video', (video) => {
    video.playbackRate = 1;
  });
  const { lit, steps, clicks } = await seen.evaluate(({ lit, untyped, clicks }) => ({
    lit,
    steps: untyped.size,
    clicks,
  }));
  const spoken = (await heardWords()).slice(0, 8).map(({ word }) => word.replace(/\W/g, ''));
  expect(lit).toEqual(spoken.filter((word) => lit.includes(word)));
  expect([lit.length > 2, steps > 3, clicks > 0]).toEqual([true, true, true]);
});

test('a drag and a resize are one undo step each', async () => {
  await press('Apply the Studio look');
  const placed = async () => {
    const { position, size } = (await editor()).caption;
    return { ...position, size };
  };
  const before = await placed();
  await drag(CAPTION, 2, -60);
  const moved = await placed();
  await drag('[data-corner=se]', 400, 200);
  expect([moved.cx, moved.cy < before.cy, await placed()]).toEqual([0.5, true, { ...moved, size: 120 }]);

  await pressKeys(page, 'Control+z');
  expect(await placed()).toEqual(moved);
  await pressKeys(page, 'Control+z');
  expect(await placed()).toEqual(before);
  await pressKeys(page, 'Control+Shift+z');
  expect(await placed()).toEqual(moved);
});

test('"My title" puts the cursor into the title that was shown', async () => {
  await page.click(TITLE);
  await click(page, 'My title');
  expect([(await editor()).queue[0].title, await focusedName(page)]).toEqual([
    { mode: 'user', text: TALK[0] },
    'Title text',
  ]);
  await page.keyboard.type('How I lost a year');
  expect([(await editor()).queue[0].title.text, await texts(page, TITLE)]).toEqual([
    'How I lost a year',
    [expect.stringMatching(/How I lost a year$/)],
  ]);
  // Neither "s" nor the space bar did their usual work.
  expect(await editor()).toMatchObject({
    playing: false,
    queue: [expect.not.objectContaining({ pieces: expect.anything() })],
  });
  await pressKeys(page, 'Escape');
});

test('the title and the watermark are typed in place', async () => {
  await page.click(TITLE, { count: 2 });
  await page.keyboard.type('Two\nlines');
  await pressKeys(page, 'Backspace', 'Escape');
  expect([(await editor()).queue[0].title, await focusedName(page)]).toEqual([
    { mode: 'user', text: 'Two\nline' },
    'Title',
  ]);

  const handle = () => texts(page, `${WATERMARK}[data-ghost]`);
  expect(await handle()).toEqual(['@yourhandle']);
  await page.click(WATERMARK, { count: 2 });
  await page.keyboard.type('@ada');
  await pressKeys(page, 'Enter');
  expect([(await editor()).watermark.text, await handle()]).toEqual(['@ada', []]);
});

test('a word of a clip from Clips is fixed in place, and Escape drops what was typed', async () => {
  const word = (await heardWords()).find(({ word }) => word === 'biggest')!;
  const fixes = await stores.evaluateHandle(({ editor, corrections }) => {
    const fixes: unknown[] = [];
    const [clip] = editor.getState().queue;
    editor.setState({ queue: [{ ...clip!, keepAspect: true }] });
    const correctWord = (...fix: unknown[]) => {
      fixes.push(fix);
      return () => {};
    };
    corrections.setState({ source: { path: clip!.path, words: [], overrides: {}, correctWord } });
    return fixes;
  });
  for (const key of ['Escape', 'Enter']) {
    await showMoment(page, stores, word.start);
    await stores.evaluate(({ editor }) => editor.getState().setPlaying(true));
    await page.click(`${CAPTION} ::-p-text(biggest)`, { count: 2 });
    // The line that follows would take the word away in the middle of the typing.
    expect((await editor()).playing).toBe(false);
    await page.keyboard.type(`after ${key}`);
    await pressKeys(page, key);
  }
  expect(await fixes.jsonValue()).toEqual([[{ text: 'biggest', start: word.start }, 'after Enter']]);
  await stores.evaluate(({ editor, corrections }) => {
    editor.setState({ queue: [{ ...editor.getState().queue[0]!, keepAspect: false }] });
    corrections.setState({ source: null });
  });
});

test('a removed overlay comes back from the toast and from its chip, selected and focused', async () => {
  for (const restore of ['[role=status] ::-p-text(Undo)', '[title="Restore the captions"]']) {
    await page.click(CAPTION);
    await pressKeys(page, 'Delete');
    expect(await count(CAPTION)).toBe(0);
    await page.locator(restore).click();
    await soon(() => focusedName(page)).toBe('Caption');
    expect(await count('aside[aria-label=Caption]')).toBe(1);
  }
  await page.click('main', { offset: { x: 4, y: 4 } });
  expect(await count('aside[aria-label=Style]')).toBe(1);
});

test('every control of the inspector changes the caption on stage, and none shuts anybody out', async () => {
  const showWord = async (text: string) =>
    showMoment(page, stores, (await heardWords()).find(({ word }) => word === text)!.end - 0.05);
  await showWord('mistake');
  await page.focus(CAPTION);
  await pressKeys(page, 'Enter');
  await page.waitForSelector('aside[aria-label=Caption] :focus');
  await page.type('[title="Hex colour code"]', '0a84ff');
  expect((await editor()).caption.textHex).toBe('#0A84FF');
  await press('Turn on auto-emoji');
  expect((await texts(page, CAPTION))[0]).toMatch(/mistake.* ❌$/);

  // A line with a small word to accent and a long one to emphasise.
  await showWord('people');
  await click(page, 'More');
  const drawn = () => page.$eval(CAPTION, ({ parentElement }) => parentElement!.outerHTML);
  const titled = (...titles: string[]) => titles.map((title) => `[title^="${title}"]`);
  const slider = (label: string) => `[role=slider][aria-label="${label}"]`;
  const more = (label: string) => `[aria-label="${label}"] [title=Increase]`;
  const controls = [
    slider('Text size'),
    ...titled('#FF2E9F', 'Stroke outline'),
    `${slider('Stroke width')} > div`,
    ...titled('Background box'),
    slider('Background opacity'),
    ...titled('Karaoke highlight', 'Wipe a', 'Sweep a', 'Stroke the', 'Pop it larger'),
    more('Spoken word size'),
    ...titled('Rise each', 'The letters invert', 'Emphasise one'),
    more('Emphasised word size'),
    ...titled('Align right', 'Each line in its own', 'Hard shadow', 'Accent colour on', 'Force UPPERCASE'),
    ...['Line height', 'Roundness', 'Padding', 'Tilt', 'Letter spacing'].map(more),
    '[aria-label="2 words per caption"]',
  ];
  const idle = [];
  for (const [at, control] of controls.entries()) {
    const before = await drawn();
    // Two quick presses at one place would be a double-click.
    await page.$eval(
      control,
      (element, isOdd) => element.scrollIntoView({ block: isOdd ? 'center' : 'end' }),
      at % 2 === 1,
    );
    await page.click(control, { offset: { x: 12, y: 3 } });
    if ((await drawn()) === before) idle.push(control);
  }
  expect(idle).toEqual([]);

  await press('Pick any colour from');
  await press('Choose a font');
  // The caption's own colours over the footage are the user's choice.
  const ofInterface = async () =>
    (await barriers(page)).filter((found) => !found.includes('<span style="color'));
  expect([await ofInterface(), await overflowing(page)]).toEqual([[], []]);
  await pressKeys(page, 'Escape', 'Escape');
  expect(await count('aside[aria-label=Style]')).toBe(1);
});

test('one card plays at a time, and a style travels by its share code without the sharer’s files', async () => {
  const moving = () =>
    page.$$eval('button:has([style*=animation])', (cards) => cards.map(({ title }) => title));
  await page.hover('[title="Apply the Heavy look"]');
  await page.hover('[title="Apply the Crisp look"]');
  await soon(moving).toEqual(['Apply the Crisp look']);

  await page.type('[placeholder="Name this style"]', 'Mine\n');
  await page
    .browserContext()
    .overridePermissions(new URL(page.url()).origin, ['clipboard-read', 'clipboard-sanitized-write']);
  await press('Copy share code');
  await page.waitForSelector('::-p-text("\\"Mine\\" copied")');
  const [{ config }] = decodePresets(await page.evaluate(() => navigator.clipboard.readText()))! as [never];
  await press('Remove this saved style');
  expect((await editor()).customPresets).toEqual([]);

  const own = (await editor()).caption;
  const theirs = { music: { track: '/them/song.mp3', volume: 0.1 }, watermark: { png: '/them/logo.png' } };
  await press('Apply the Heavy look');
  await press('Add a style from a share code');
  await page.keyboard.sendCharacter(encodePresets([{ name: 'Mine', config: Object.assign(config, theirs) }]));
  await pressKeys(page, 'Enter');
  await click(page, 'Use the \\"Mine\\" style');
  await page.waitForSelector(
    `::-p-text("This project's music track wasn't found. This project's watermark image wasn't found.")`,
  );
  expect(await editor()).toMatchObject({ caption: own, music: null, watermark: { png: null } });
});

test('reordered pieces with a cut word show the frames that the export holds, and play to a paused end', async () => {
  const word = (await heardWords()).find(({ start, end }) => start > 3 && end - start > 0.25)!;
  await stores.evaluate(
    ({ editor }, edits) => {
      const pieces = [
        { id: 'late', start: 10, end: 14 },
        { id: 'early', start: 2, end: 6 },
      ];
      const { selectedClipId, setWordEdits, caption, title, watermark } = editor.getState();
      setWordEdits(selectedClipId!, edits, pieces);
      // Nothing may cover the frames' numbers.
      const bare = { caption: { ...caption, enabled: false }, title: { ...title, enabled: false } };
      editor.setState({
        ...bare,
        watermark: { ...watermark, on: false },
        tighten: 'off',
        resolution: '720p',
      });
    },
    setCut(EMPTY_EDITS, [{ text: word.word, start: word.start }], true),
  );
  await exportTo(app, join(folder, 'out.mp4'));
  const exported = numbersIn(join(folder, 'out.mp4'));
  const seams = [...exported.keys()].filter((at) => at > 0 && exported[at] !== exported[at - 1]! + 1);
  expect([exported[0], exported[seams[0]!], exported.at(-1), seams.length]).toEqual([300, 60, 179, 2]);

  const shownNumber = () =>
    page.$eval('video', (video) => {
      const context = new OffscreenCanvas(1, 10).getContext('2d')!;
      context.drawImage(video, 0, 0, 1, 10);
      const { data } = context.getImageData(0, 0, 1, 10);
      return Array.from({ length: 10 }, (_, bit) => (data[bit * 4]! > 125 ? 2 ** bit : 0)).reduce(
        (a, b) => a + b,
      );
    });
  for (const at of [0, ...seams.flatMap((seam) => [seam - 1, seam]), exported.length - 1]) {
    await stores.evaluate(
      ({ editor }, masterSec) => editor.getState().setPlayhead(masterSec),
      (at + 0.5) / 30,
    );
    await soon(shownNumber).toBe(exported[at]);
  }

  await stores.evaluate(({ editor }) => editor.getState().setPlayhead(3.5));
  await click(page, 'Play');
  await page.waitForFunction(({ editor }) => !editor.getState().playing, {}, stores);
  expect((await editor()).playhead).toBeCloseTo(exported.length / 30, 1);
  await soon(shownNumber).toBe(179);
  await click(page, 'Play');
  await soon(async () => (await shownNumber()) >= 300).toBe(true);
});

test('Slow zoom rests for a clip with zooms, and goes along into Clips, where it and music can be taken out', async () => {
  await stores.evaluate(({ editor }) =>
    editor.setState(({ queue }) => ({
      ...{ speakerTracking: true, slowZoom: true, music: { track: '/song.mp3', volume: 0.1 } },
      queue: queue.map((clip) => ({ ...clip, autoEdited: true })),
    })),
  );
  await press('This clip has zooms of its own');
  expect(await editor()).toMatchObject({ slowZoom: true });
  await click(page, 'Clips');
  await press('Remove the music track');
  await click(page, 'Slow zoom');
  expect(await editor()).toMatchObject({ slowZoom: false, music: null });
});
