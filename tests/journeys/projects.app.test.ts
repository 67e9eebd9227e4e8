import { execFileSync } from 'node:child_process';
import { cpSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import fc from 'fast-check';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { readProject } from '../../main/projects/files/projectOnDisk.ts';
import { wholeShotDoc } from '../../shared/framing/wholeShot.ts';
import { damaged } from '../drivers/records/damagedProjects.ts';
import { fileOf, withValue } from '../drivers/records/projectDrafts.ts';
import { click, pressKeys, texts } from '../drivers/window/editorWindow.ts';
import { type ExportWindow, MAIN_BUTTON, openExportWindow } from '../drivers/window/exportWindow.ts';
import { spokenFootage } from '../fixtures/spokenFootage.ts';

type Mode = 'edit' | 'bulk' | 'clips';

const LONG = { timeout: 600_000 };
let desk: ExportWindow;
let video: string;

beforeAll(async () => {
  const footage = spokenFootage({ seconds: 4, width: 320, height: 180, frameRate: 10 });
  desk = await openExportWindow();
  mkdirSync(desk.at('work'));
  video = desk.at('work/talk.mp4');
  cpSync((await footage).path, video);
}, LONG.timeout);
afterAll(() => desk[Symbol.asyncDispose]());

const page = () => desk.app().page;
const soon = <T>(read: () => T) => expect.poll(read, { timeout: 120_000, interval: 30 });
const says = (text: string) => soon(async () => (await texts(page(), 'body')).join()).toContain(text);
const isNamed = (name: string) =>
  soon(() => page().title())
    .toBe(`${name} — Tessary`)
    .catch(async (cause) => {
      const told = `${await texts(page(), 'body')}\n${desk.app().host.log()}`;
      throw new Error(`"${name}" didn't open. The window and the log say:\n${told}`, { cause });
    });
const stored = (path: string) => JSON.parse(readFileSync(path, 'utf8'));

/** Cuts, pieces, a zoom and a title; in Clips also a framing set by hand. */
function projectOf(mode: Mode) {
  const whole = wholeShotDoc(320, 180, 3.5);
  const byHand = withValue(whole, 'segments.0.regions.0', {
    ...whole.segments[0]!.regions[0],
    mode: 'manual',
    keyframes: [{ t: 0, x: 0, y: 0 }],
  });
  // In Edit and Folder, an export that starts before the speakers are found is framed in another way than one after.
  const plain = withValue(fileOf(mode, video), 'look.speakerTracking', mode === 'clips');
  const file = withValue(plain, 'clips.project.layouts', { h1: byHand });
  return withValue(file, 'clips.project.highlights.0.status', 'approved');
}

async function dropProject(name: string, text: string): Promise<void> {
  writeFileSync(desk.at(`${name}.tessary`), text);
  await desk.app().drop('header h1', desk.at(`${name}.tessary`));
}

async function saveAs(name: string): Promise<string> {
  desk.app().dialogs.save(desk.at('work', `${name}.tessary`));
  await pressKeys(page(), 'Control+Shift+s');
  await isNamed(name);
  return desk.at('work', `${name}.tessary`);
}

async function openAndSave(mode: Mode): Promise<string> {
  await dropProject(`first ${mode}`, JSON.stringify(projectOf(mode)));
  await isNamed(`first ${mode}`);
  return saveAs(mode);
}

async function cutWord(text: string): Promise<void> {
  await click(page(), 'Transcript');
  await (await page().waitForSelector(`[data-word]::-p-text(${text})`))!.click();
  await pressKeys(page(), 'Delete');
}

/** Every frame of the export as a coarse grid of greys: the encoder's bytes depend on how busy the machine is. */
async function exportedVideo(mode: Mode): Promise<Buffer> {
  const folder = mode === 'edit' ? desk.at('out') : await page().evaluate(() => window.lumvex.outputDir());
  const jobs = desk.ledger().length;
  if (mode === 'edit') desk.app().dialogs.save(join(folder, 'video.mp4'));
  await (await page().waitForSelector(`${MAIN_BUTTON}[data-kind=go]`))!.click();
  await click(page(), '720p');
  await (await page().waitForSelector('dialog [data-kind=go]'))!.click();
  await soon(() => desk.ledger().slice(jobs)).toEqual(['reserved: settled']);
  const path = join(folder, readdirSync(folder).find((name) => name.endsWith('.mp4'))!);
  const greys = execFileSync('ffmpeg', [
    '-v',
    'error',
    '-i',
    path,
    '-vf',
    'scale=36:64:flags=area,format=gray',
    '-f',
    'rawvideo',
    '-',
  ]);
  rmSync(path);
  if (mode === 'edit') await click(page(), 'Close');
  return greys;
}

/** Without what differs from one save of the same work to the next. */
const workIn = (path: string): unknown =>
  JSON.parse(readFileSync(path, 'utf8').replace(/"(savedAt|updatedAt)":"[^"]*"|"id":"seg-[^"]*"/g, '"_":0'));

test.each<Mode>(['edit', 'bulk', 'clips'])(
  'the work of %s is back after the window was closed right after an edit',
  LONG,
  async (mode) => {
    const path = await openAndSave(mode);
    await click(page(), 'Moody');
    const exported = await exportedVideo(mode);

    await cutWord('today');
    await soon(() => readFileSync(path, 'utf8')).toContain('2000|today');
    await pressKeys(page(), 'Control+z');
    await page().close({ runBeforeUnload: true });
    await desk.app().host.exited;
    expect(readFileSync(path, 'utf8')).not.toContain('2000|today');

    await desk.launchAgain([path]);
    await isNamed(mode);
    expect(workIn(await saveAs(`${mode} again`))).toEqual(workIn(path));
    const again = await exportedVideo(mode);
    expect(again).toHaveLength(exported.length);
    expect(again.reduce((most, grey, at) => Math.max(most, Math.abs(grey - exported[at]!)), 0)).toBeLessThan(
      16,
    );
    if (mode === 'clips')
      expect(stored(path).clips.project.layouts).toMatchObject({
        h1: { segments: [{ regions: [{ mode: 'manual', keyframes: [{ x: 0 }] }] }] },
      });
    else
      expect(stored(path)[mode].queue).toMatchObject([
        { pieces: [{ start: 2 }, { start: 0 }], wordEdits: { cut: ['500|costs'] } },
      ]);
  },
);

test('the File menu opens a recent project by keys alone', async () => {
  for (const mode of ['edit', 'bulk'] as const) await openAndSave(mode);
  await pressKeys(page(), 'F10');
  await soon(() => texts(page(), '[role=menuitem]')).toEqual([
    'New ProjectCtrl+N',
    'Open…Ctrl+O',
    'Open Recent',
    'SaveCtrl+S',
    'Save As…Ctrl+Shift+S',
  ]);
  await pressKeys(page(), 'ArrowDown', 'ArrowDown', 'ArrowRight');
  const recent = await texts(page(), '[aria-label="Open Recent"] [role=menuitem]');
  expect(await desk.inspect('file-menu')).toEqual([]);
  await pressKeys(page(), ...Array<string>(recent.indexOf('edit.tessary')).fill('ArrowDown'), 'Enter');
  await isNamed('edit');
});

test('the File menu stays away when a dialog opens before its entries have come', async () => {
  // In one go: the entries may come between two presses.
  await page().evaluate(() => {
    for (const key of ['F10', '?'])
      document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  });
  await page().waitForSelector('dialog[open]');
  await page().evaluate(() => window.lumvexExtras.fileMenu());
  await pressKeys(page(), 'Escape');
  expect(await texts(page(), '[role=menu], dialog[open]')).toEqual([]);
});

test('a title that is being typed stays with its project when a new one is begun', async () => {
  await page().click('[data-overlay=title]', { count: 2 });
  await page().keyboard.type('Typed last');
  await pressKeys(page(), 'Control+n');
  await soon(() => page().title()).toBe('Tessary');
  expect(stored(desk.at('work/edit.tessary')).edit.queue[0].title.text).toBe('Typed last');
});

test('videos that moved with the project are found, others are asked for, and declining loses nothing', async () => {
  await pressKeys(page(), 'Control+n');
  await soon(() => page().title()).toBe('Tessary');
  renameSync(desk.at('work'), desk.at('moved'));
  desk.app().dialogs.open(desk.at('moved/edit.tessary'));
  await click(page(), 'File');
  await (await page().waitForSelector('[role=menuitem]::-p-text(Open…)'))!.click();
  await isNamed('edit');

  mkdirSync(desk.at('work'));
  renameSync(desk.at('moved/bulk.tessary'), desk.at('work/bulk.tessary'));
  await desk.app().drop('header h1', desk.at('work/bulk.tessary'));
  await says("1 video used by this project wasn't found");
  expect(await desk.inspect('locate')).toEqual([]);
  await click(page(), 'Cancel');
  await isNamed('edit');
  await desk.app().drop('header h1', desk.at('work/bulk.tessary'));
  video = desk.at('moved/talk.mp4');
  desk.app().dialogs.open(video);
  await click(page(), 'Locate…');
  await isNamed('bulk');
});

test.each([
  [
    'replaced by something else',
    (path: string) => writeFileSync(path, 'notes'),
    'Another file has taken its place.',
  ],
  ['deleted', (path: string) => rmSync(path), 'It may have been moved.'],
])('work whose file was %s stays in the window, and can be saved elsewhere', async (name, harm, reason) => {
  harm(await saveAs('doomed'));
  await pressKeys(page(), 'Control+s');
  await says(`Couldn't save “doomed”. ${reason}`);
  desk.app().dialogs.save(desk.at('work', `${name}.tessary`));
  await click(page(), 'Save As…');
  await isNamed(name);
  expect(stored(desk.at('work', `${name}.tessary`)).bulk.queue).toHaveLength(1);
});

const DAMAGED_FILES = Number(process.env.TESSARY_PROPERTY_RUNS) || 12;

test.each<Mode>(['edit', 'clips'])(
  'a damaged %s project is refused with a sentence, or is drawn and saved again',
  LONG,
  async (mode) => {
    const logged = desk.app().host.log().length;
    for (const [index, text] of fc
      .sample(damaged(projectOf(mode)), { numRuns: DAMAGED_FILES, seed: 1 })
      .entries()) {
      const name = `damaged ${mode} ${index}`;
      await dropProject(name, text);
      if (!(await readProject(desk.at(`${name}.tessary`))).ok) {
        await soon(() => texts(page(), '[role=status], [role=alert]').then(String)).toMatch(
          /damaged|isn't a Tessary project|newer Tessary/,
        );
        continue;
      }
      const outcome = await page().waitForFunction(
        (title) =>
          (document.title.startsWith(title) && 'open') || (document.querySelector('dialog') && 'asks'),
        {},
        `${name} —`,
      );
      if ((await outcome.jsonValue()) === 'asks') {
        await click(page(), 'Cancel');
        continue;
      }
      await pressKeys(page(), 'Control+s');
      await soon(() => stored(desk.at(`${name}.tessary`)).owner).toMatch(/^[0-9a-f]{32}$/);
      expect(await page().$('[aria-label=Timeline]'), text).not.toBeNull();
      expect(desk.app().host.log().slice(logged), text).not.toMatch(/LMX-SYS-500[13]/);
    }
  },
);
