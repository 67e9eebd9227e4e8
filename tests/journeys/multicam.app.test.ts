/*
 * Drives the multicam part of the desktop app through its real window, from dropping the cameras
 * to export, hand-over to Clips and reopening a project. The tests share one `desk` and one
 * `shoot` and run in order, each going on from the cut, trim and pace the one before left. Helpers
 * read the window or the saved plan afresh at each call, and `soon` polls them until the app
 * catches up. One analysis is paid for in the first test, and later tests check that the ledger
 * still holds that single entry.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { MulticamAnalysis } from '../../shared/records/multicam.ts';
import { aboutVideo, UNTAGGED } from '../drivers/aboutVideo.ts';
import { saveShoot } from '../drivers/records/savedShoot.ts';
import { dragBy, savedRecord } from '../drivers/window/clipsWindow.ts';
import { click, named, overflowing, pressKeys, texts } from '../drivers/window/editorWindow.ts';
import { type ExportWindow, MAIN_BUTTON, openExportWindow } from '../drivers/window/exportWindow.ts';
import {
  camerasLoaded,
  dropRig,
  MASTER_STRIP,
  MIXER,
  MULTICAM,
  onAir,
  seekTo,
} from '../drivers/window/mixerWindow.ts';
import { framesIn, makeShoot, type Shoot } from '../fixtures/shoot.ts';

/**
 * Both the fixture and `seek` get this length, so a position on the master strip and a second of
 * the recording stay on one scale.
 */
const LENGTH_SEC = 60;
const SLOW = 600_000;

let desk: ExportWindow;
let shoot: Shoot;
/**
 * Asked of `desk.app()` at each use and not kept, so that no helper holds on to a page from before
 * `launchAgain`.
 */
const page = () => desk.app().page;
/**
 * Gives up after 240 s, well inside the 600 s of `SLOW`, so a wait that fails reports the value it
 * last saw and not a bare test timeout.
 */
const soon = <T>(read: () => T | Promise<T>) => expect.poll(read, { timeout: 240_000 });
const seek = (masterSec: number) => seekTo(page(), masterSec, LENGTH_SEC);
const mainButton = () => page().$eval(MAIN_BUTTON, (button) => button.textContent);
const isAtRest = () => soon(mainButton).toBe('Make clips from this');
const undo = () => pressKeys(page(), 'Control+z');

/** The camera whose picture the mixer shows large. */
const largestFeed = () =>
  page().$$eval('[data-camera]', (feeds) =>
    feeds.reduce((a, b) => (b.clientWidth > a.clientWidth ? b : a)).getAttribute('data-camera'),
  );

/** The cut as the master strip shows it: each shot's camera, reason and place. */
const cut = () =>
  page().$$eval(`${MASTER_STRIP} button[data-reason]`, (cells) =>
    cells.map((cell) => `${cell.ariaLabel} @${cell.style.left}`),
  );

/**
 * Reads what is on disk for this rig, not what the window shows. The cast leaves out null, so an
 * analysis must have been saved before this is called.
 */
const savedPlan = async () =>
  (await page().evaluate((rig) => window.lumvex.multicamReadAnalysis(rig), shoot.rig)) as MulticamAnalysis;

/**
 * Checks the present state in a small and a large window. It leaves the viewport at 1920 by 1080,
 * and the steps after it run at that size.
 */
async function inspect(name: string): Promise<void> {
  for (const [width, height] of [
    [1040, 680],
    [1920, 1080],
  ] as const) {
    await page().setViewport({ width, height });
    expect(await desk.inspect(`multicam-${name}-${width}`)).toEqual([]);
    expect(await overflowing(page())).toEqual([]);
  }
}

/** The edit changes the cut, and undo brings it back. */
async function expectUndoable(edit: () => Promise<void>): Promise<void> {
  // The change is waited for before undo is pressed. Otherwise the key could arrive ahead of the
  // edit, and the last comparison would pass on a cut that never changed. An edit that alters
  // nothing on the strip therefore times out here.
  const before = await cut();
  await edit();
  await soon(cut).not.toEqual(before);
  await undo();
  await soon(cut).toEqual(before);
}

/**
 * `expectUndoable` needs a real change, and switching to the camera already on air would not give
 * one. With camera 1 on air this is '2'; with camera 2 or 3 it is '1'.
 */
const otherCamera = async () => ((await onAir(page())) === 1 ? '2' : '1');

beforeAll(async () => {
  [desk, shoot] = await Promise.all([openExportWindow(), makeShoot({ seconds: LENGTH_SEC })]);
}, SLOW);
// If `beforeAll` failed, `desk` may be unset; the optional call then keeps a second error from
// covering the first.
afterAll(() => desk?.[Symbol.asyncDispose]());

test('three cameras are priced, analysed, and play in the mixer', { timeout: SLOW }, async () => {
  await click(page(), MULTICAM);
  await inspect('empty');
  await dropRig(desk, shoot.rig);
  await soon(mainButton).toMatch(/^Analyse cameras · \d+ tokens$/);
  await inspect('rig');

  // The match has one element, so `Number` turns ['35'] into 35. Both values are read before the
  // click, since the label and the balance change after it.
  const [price, before] = [Number((await mainButton())!.match(/\d+/)), await desk.balance()];
  await page().click(MAIN_BUTTON);
  await page().waitForSelector('::-p-text(Analysing 3 cameras)');
  await inspect('analysing');
  await isAtRest();
  await soon(desk.ledger).toEqual(['reserved: settled']);
  expect(await desk.balance()).toBe(before - price);

  await camerasLoaded(page());
  await seek(10);
  await click(page(), 'Transcript');
  await camerasLoaded(page());
  await inspect('mixer');
  // Carlo talks twice while his camera doesn't record; near the end both are silent.
  const standIns = (await cut()).filter((shot) => shot.includes('wide.mp4'));
  expect(standIns.map((shot) => /· ([\w ]+) @/.exec(shot)?.[1])).toEqual([
    'Speaking',
    'Speaking',
    'Nobody talking',
  ]);
  const { cameras } = await savedPlan();
  const times = await page().$$eval('[data-camera] video:first-child', (all) =>
    all.map((one) => one.currentTime),
  );
  // `offsetSec` is a camera's own time minus the master's, so taking it away must bring each
  // player to the time of the first, within 5 ms. For the first camera itself this means an offset
  // of about zero.
  for (const [index, { offsetSec }] of cameras.entries())
    expect(times[index]! - offsetSec).toBeCloseTo(times[0]!, 2);

  // Between its two files the third camera is black and silent.
  await seek(30);
  // The camera has two video elements, and both must be hidden and muted. One left audible would
  // be heard under the gap.
  const slots = await page().$$eval('[data-camera="3"] video', (all) =>
    all.map((one) => [one.style.opacity, one.muted]),
  );
  expect(slots).toEqual([
    ['0', true],
    ['0', true],
  ]);
  // A switch to a camera without footage here is accepted as an edit, but the large picture goes
  // to camera 1, which stands in.
  await pressKeys(page(), '3');
  await page().waitForSelector('::-p-text(The episode shows wide.mp4 instead)');
  expect(await largestFeed()).toBe('1');
  await inspect('gap');
  await undo();
  await page().waitForSelector('::-p-text(This camera wasn’t recording here)', { hidden: true });
});

test('switches, a live mix, a dragged cut, the trim and a deleted word are each undone', {
  timeout: SLOW,
}, async () => {
  await seek(10);
  await expectUndoable(async () => {
    const camera = await otherCamera();
    await pressKeys(page(), camera);
    expect(await onAir(page())).toBe(Number(camera));
  });
  await expectUndoable(async () => {
    const camera = await otherCamera();
    // The camera is switched while the mix is running, and the second `l` and `Space` end it.
    // `expectUndoable` presses undo once, so that one step has to take back the whole mix.
    await pressKeys(page(), 'l', 'Space', camera);
    await page().waitForSelector('::-p-text(Recording your cuts)');
    expect(await onAir(page())).toBe(Number(camera));
    await pressKeys(page(), 'l', 'Space');
  });
  await expectUndoable(() => dragBy(page(), '[aria-label^="Cut at"]', 30, 0));

  // A double click leaves one shot pressed, and the single click after it leaves none. The order
  // matters, because the second pair also proves that the first selection is gone.
  for (const [count, selected] of [
    [2, 1],
    [1, 0],
  ] as const) {
    await page().click(`${MASTER_STRIP} button[data-reason]`, { count });
    expect(await page().$$(`${MASTER_STRIP} [aria-pressed=true]`)).toHaveLength(selected);
  }

  await dragBy(page(), named('Start of the master'), 200, 0);
  await page().waitForSelector(named('Whole recording'));
  await undo();
  await page().waitForSelector('::-p-text(0:00 – 1:00 · 1:00 long)');

  // A deleted word stays in the transcript and is only marked as struck, so the test looks for the
  // attribute and not for a missing element.
  await page().click('[data-word="3"]');
  await pressKeys(page(), 'Delete');
  await page().waitForSelector('[data-word="3"][data-struck=cut]');
  await undo();
  await page().waitForSelector('[data-word="3"]:not([data-struck=cut])');
});

test('sync and sound are changed on the cards, and changed back', { timeout: SLOW }, async () => {
  await page().click('[role=tab]::-p-text(Cameras)');
  // Read from the saved plan, so the buttons pass only once their change has been written. Index 1
  // is camera 2.
  const offset = async () => (await savedPlan()).cameras[1]!.offsetSec;
  const before = await offset();
  await click(page(), '+100ms');
  await soon(offset).toBeCloseTo(before + 0.1, 4);
  await inspect('cameras');
  await click(page(), '-100ms');
  await soon(offset).toBeCloseTo(before, 4);

  // One flag for each camera's first player, true when it is audible. Picking a sound must silence
  // the other two, so [false, true, false] means camera 2 alone.
  const heard = () => page().$$eval('[data-camera] video:first-child', (all) => all.map((one) => !one.muted));
  await click(page(), "Use camera 2's sound");
  await soon(heard).toEqual([false, true, false]);
  await click(page(), "Use camera 1's sound");
  await soon(heard).toEqual([true, false, false]);

  // Removal asks first. `Escape` declines, which keeps all three cameras for the tests that
  // follow.
  await click(page(), 'Remove camera 2, anna.mp4');
  await page().waitForSelector('dialog ::-p-text(have to be analysed again, and that is charged)');
  await pressKeys(page(), 'Escape');
  await click(page(), 'Transcript');
});

test('a speaker pick and another pace cut again for free, and the hand switch stays', {
  timeout: SLOW,
}, async () => {
  await seek(10);
  await click(page(), 'Edit');
  await click(page(), MULTICAM);
  // The playhead has to come back at 10 s after a visit to another tab, because the switch below
  // is made at that place.
  await page().waitForSelector('[aria-label=Timeline] [role=slider][aria-valuenow="10"]');
  const camera = await otherCamera();
  await pressKeys(page(), camera);

  // The pick goes to no camera and then back to Cam 2. The label on the button is waited for after
  // each choice, as it shows that the choice has been taken in.
  await page().click('[role=listbox] button::-p-text(Cam 2)', { count: 2 });
  await click(page(), 'No camera (wide)');
  await page().waitForSelector('[role=listbox] button::-p-text(Wide)');
  await page().click('[role=listbox] button::-p-text(Wide)');
  await page().click('[aria-label="Which camera?"] ::-p-text(Cam 2)');
  await page().waitForSelector('[role=listbox] button::-p-text(Cam 2)');

  await click(page(), 'Fast');
  await soon(async () => (await savedPlan()).cut?.pace).toBe('fast');
  await isAtRest();
  // The switch made by hand before the speaker pick and the new pace must survive both re-cuts.
  expect(await onAir(page())).toBe(Number(camera));
  await page().waitForSelector('::-p-text(1 manual edit)');
  expect(desk.ledger()).toEqual(['reserved: settled']);
});

test('the saved episode shows the cameras that the mixer showed', { timeout: SLOW }, async () => {
  await seek(4);
  await pressKeys(page(), 'i');
  await seek(20);
  await pressKeys(page(), 'o');
  // All lie inside the trim from 4 to 20 s set just above, so each has a frame in the export.
  const samples = [5.5, 8.5, 10, 13.5, 16.5, 19];
  const shown: number[] = [];
  for (const masterSec of samples) {
    await seek(masterSec);
    // `onAir` counts cameras from 1, the recordings read out of the frames count from 0.
    shown.push((await onAir(page())) - 1);
  }

  const path = desk.at('out', 'episode.mp4');
  desk.app().dialogs.save(path);
  // Looked for from before the click: a short episode may be made before a busy machine looks.
  const begins = page().waitForSelector('h2::-p-text(Making the episode)');
  await click(page(), 'Export episode');
  await begins;
  await inspect('rendering');
  await soon(() => existsSync(path)).toBe(true);
  const frames = await framesIn(path);
  const { fps } = (await page().evaluate((path) => window.lumvex.clipsProbeStream(path), path))!;
  expect(frames.length / fps!).toBeCloseTo(16, 0);
  expect(aboutVideo(path)).toMatchObject({ ...UNTAGGED, durationSec: expect.closeTo(16, 0) });
  // The episode begins at master second 4, so 5.5 s is looked up 1.5 s in, which at 30 frames a
  // second is frame 45.
  expect(samples.map((masterSec) => frames[Math.round((masterSec - 4) * fps!)]!.recording)).toEqual(shown);
  // Were one camera shown at all the samples, the comparison above would pass without testing a
  // single switch.
  expect(new Set(shown).size).toBeGreaterThan(1);
});

test('Clips gets a file of its own with the words at the episode’s times, unpaid', {
  timeout: SLOW,
}, async () => {
  await isAtRest();
  const { words } = await savedPlan();
  await page().click(MAIN_BUTTON);
  await page().waitForSelector('[data-monitor]');
  // Clips saves its record at the first edit.
  await click(page(), 'Add clip here');
  const record = await savedRecord(desk.app());
  // The middle of a word decides whether it belongs to the trimmed episode. One from 3.9 to 4.3 s
  // is kept, with its start held at 0; one from 19.9 to 20.3 s is left out.
  const kept = words.filter(({ start, end }) => (start + end) / 2 >= 4 && (start + end) / 2 < 20);
  expect(record.words.map(({ start }) => start)).toEqual(
    kept.map(({ start }) => expect.closeTo(Math.max(0, start - 4), 1)),
  );
  expect(record.transcriptUnpaid).toBeFalsy();
  expect(desk.ledger()).toEqual(['reserved: settled']);

  const source = record.source.path;
  // Taken before the second export, so that size and time can show that Clips' file is left alone
  // when the episode is made again with another trim.
  const handed = statSync(source);
  await click(page(), MULTICAM);
  await seek(6);
  await pressKeys(page(), 'i');
  desk.app().dialogs.save(desk.at('out', 'shorter.mp4'));
  await click(page(), 'Export episode');
  await soon(() => existsSync(desk.at('out', 'shorter.mp4'))).toBe(true);
  expect(statSync(source)).toMatchObject({ size: handed.size, mtimeMs: handed.mtimeMs });
});

test('a project puts its plan back after the work folder is gone, and nothing is paid', {
  timeout: SLOW,
}, async () => {
  await isAtRest();
  const project = desk.at('shoot.tessary');
  desk.app().dialogs.save(project);
  await pressKeys(page(), 'Control+Shift+s');
  // The existence check comes first because reading a file that isn't there yet would throw.
  await soon(() => existsSync(project) && 'plan' in JSON.parse(readFileSync(project, 'utf8')).multicam).toBe(
    true,
  );
  const before = await cut();

  await desk.launchAgain();
  const work = join(desk.app().userData, 'multicam');
  expect(readdirSync(work)).toHaveLength(1);
  // With the work folder gone, the plan can only come from the project file dropped below.
  rmSync(work, { recursive: true });
  await page().setViewport({ width: 1920, height: 1080 });
  await page().waitForSelector('header h1');
  await desk.app().drop('header h1', project);
  await page().waitForSelector(MIXER);
  await soon(cut).toEqual(before);
  // The start at 6 s comes from the shorter export and the end at 20 s from the first one; the
  // pace below comes from the speaker test.
  await page().waitForSelector('::-p-text(0:06 – 0:20)');
  expect(await texts(page(), '[aria-label=Pace] [aria-pressed=true]')).toEqual(['Fast']);
  expect(await texts(page(), '[role=alert]')).toEqual([]);
  expect(desk.ledger()).toEqual(['reserved: settled']);
});

test('a camera whose files play only their sound says so, and gets its preview for free', {
  timeout: SLOW,
}, async () => {
  const undecodable = ['old-1.mp4', 'old-2.mp4'].map((name) => desk.at(name));
  for (const path of undecodable)
    execFileSync('ffmpeg', ['-v', 'error', '-i', shoot.rig[1]![0]!, '-t', '10', '-c:v', 'mpeg4', path]);
  // Camera 2 consists of both re-encoded files. The shoot is saved under the app's user data
  // before the window opens it, and no analysis is started in this test.
  const rig = [shoot.rig[0]!, undecodable];
  saveShoot(rig, desk.app().userData);
  await page().click('[role=tab]::-p-text(Cameras)');
  // The dialog hands over only the first file of each camera; the second file of camera 2 is
  // dropped on its card afterwards to complete the rig.
  desk.app().dialogs.open(...rig.map(([lead]) => lead!));
  await click(page(), 'Replace');
  await click(page(), 'Replace them');
  await page().waitForSelector('aside li ::-p-text(old-1.mp4)');
  await desk.app().drop('aside li:nth-child(2) [title^="Drop more files"]', undecodable[1]!);

  await page().waitForSelector('[data-camera="2"] ::-p-text(No preview)');
  await (await page().waitForSelector('[data-camera="2"] ::-p-text(Rebuild preview)'))!.click();
  // A width of 0 or a missing element keeps the wait going, so it ends only when the player has a
  // picture and not merely sound.
  await page().waitForFunction(
    () => document.querySelector<HTMLVideoElement>('[data-camera="2"] video')?.videoWidth,
  );
  expect(desk.ledger()).toEqual(['reserved: settled']);
});
