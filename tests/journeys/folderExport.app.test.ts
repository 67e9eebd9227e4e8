/*
 * Exports folders of clips through one window that all tests share, and compares the files on disk
 * with the rows, the ledger and the token balance. The order of the tests counts: the second
 * leaves four videos in the output folder, and the third subtracts them from its own count. Most
 * checks poll, because files, labels and payments settle at different times.
 */
import { execFileSync, spawnSync } from 'node:child_process';
import { cpSync, mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { aboutVideo, UNTAGGED } from '../drivers/aboutVideo.ts';
import { click, focus, pressKeys, texts } from '../drivers/window/editorWindow.ts';
import { type ExportWindow, MAIN_BUTTON, openExportWindow } from '../drivers/window/exportWindow.ts';
import { spokenFootage } from '../fixtures/spokenFootage.ts';

const TILE = '::-p-text(Drop a folder of clips)';

let desk: ExportWindow;
let outputDir: string;

beforeAll(async () => {
  const silent = spokenFootage({ seconds: 2, width: 320, height: 180 });
  desk = await openExportWindow();
  for (const name of ['shoot', 'empty', 'music']) mkdirSync(desk.at(name));
  // Two clips named `a` force a clash of output names. Sorted by name, the broken file added below
  // becomes the third row, at index 2.
  for (const name of ['a.mov', 'a.mp4', 'c.mp4', 'd.mp4'])
    cpSync((await silent).path, desk.at('shoot', name));
  writeFileSync(desk.at('shoot/broken.mp4'), 'no video');
  // The tone lasts three seconds, longer than the two-second clips it is laid under.
  execFileSync('ffmpeg', ['-v', 'error', '-f', 'lavfi', '-i', 'sine=d=3', desk.at('music/tone.wav')]);
  outputDir = await page().evaluate(() => window.lumvex.outputDir());
});
afterAll(() => desk[Symbol.asyncDispose]());

const page = () => desk.app().page;
/**
 * The short interval matters for the batch below, where each poll also samples how many exports
 * run.
 */
const soon = <T>(read: () => T) => expect.poll(read, { timeout: 170_000, interval: 20 });
const rows = () => texts(page(), '[aria-label="Videos of the folder"] li');
const mainButton = async () => (await texts(page(), MAIN_BUTTON)).join();
const countJobs = (state: string) => desk.ledger().filter((job) => job.endsWith(state)).length;

/**
 * ffmpeg writes the volume report to stderr, which is why `spawnSync` is used. If no peak is
 * reported the result is NaN, and a comparison with it fails.
 */
const peakDb = (path: string): number =>
  Number(
    /max_volume: (\S+)/.exec(
      spawnSync('ffmpeg', ['-i', path, '-af', 'volumedetect', '-f', 'null', '-'], { encoding: 'utf8' })
        .stderr,
    )?.[1],
  );

test('a chosen folder without videos says so', async () => {
  await click(page(), 'Edit');
  // The answer to the folder dialog is prepared before the click that opens the dialog.
  desk.app().dialogs.open(desk.at('empty'));
  await (await page().waitForSelector(TILE))!.click();
  await page().waitForSelector('::-p-text(There are no videos in that folder.)');
});

test('a folder is exported two at a time, with music; the broken video is passed over', async () => {
  const before = await desk.balance();
  await desk.app().drop(TILE, desk.at('shoot'));
  // Five files were dropped, but the unreadable one is neither counted nor priced.
  await soon(mainButton).toBe('Export all 4 · 4 tokens');
  await (await page().waitForSelector('[role=tab]::-p-text(Videos)'))!.click();
  expect((await rows())[1]).toContain('Saves as a (2).mp4');

  await focus(page(), 'Select c.mp4');
  await pressKeys(page(), 'Delete');
  await soon(mainButton).toBe('Export all 3 · 3 tokens');
  await (await page().waitForSelector('[role=status] ::-p-text(Undo)'))!.click();
  await soon(mainButton).toBe('Export all 4 · 4 tokens');

  await desk.stopFollowingSpeaker();
  const chosen = desk.app().dialogs.open(desk.at('music'));
  await (await page().waitForSelector('button::-p-text(music folder)'))!.click();
  await chosen;
  await page().click(MAIN_BUTTON);
  await click(page(), '720p');
  await pressKeys(page(), 'Enter');
  let mostAtOnce = 0;
  // The poll does two jobs: it waits for the final label and, on each round, keeps the highest
  // number of running bars seen. A result of 2 shows that exports overlapped and that no sample
  // found a third.
  await soon(async () => {
    mostAtOnce = Math.max(mostAtOnce, (await page().$$('progress[data-status=running]')).length);
    return mainButton();
  }).toBe('Batch complete');

  expect(mostAtOnce).toBe(2);
  expect((await rows())[2]).toContain("Can't be read");
  const videos = readdirSync(outputDir).sort();
  expect(videos).toEqual(['a (2).mp4', 'a.mp4', 'c.mp4', 'd.mp4']);
  for (const name of videos) {
    // The footage was made without any sentences, so a peak above -60 dB shows that the music got
    // into the file.
    expect(peakDb(join(outputDir, name)), name).toBeGreaterThan(-60);
    expect(aboutVideo(join(outputDir, name)), name).toMatchObject(UNTAGGED);
  }
  await soon(desk.balance).toBe(before - 4);
  expect(await desk.inspect('folder-done')).toEqual([]);
});

test('a cancel half-way keeps what is finished and hands the rest back', async () => {
  const before = await desk.balance();
  // The same path five times over has to give five jobs; duplicates are not merged.
  await desk.app().drop('::-p-text(Add clips)', ...Array<string>(5).fill(desk.at('shoot/d.mp4')));
  await soon(mainButton).toBe('Export all 5 · 5 tokens');
  await desk.confirmExport();
  // Nine is the four earlier videos plus these five, so leaving `4/9` means that the batch has got
  // beyond the old ones. Cancelling sooner could leave nothing finished to keep.
  await soon(mainButton).not.toMatch(/^Export all|4\/9/);
  await click(page(), 'Cancel all');
  await soon(() => countJobs('active')).toBe(0);

  const made = () => readdirSync(outputDir).length - 4;
  // Tokens spent must equal videos made: with two finished, the balance is down by two and the
  // other three tokens are back.
  await soon(async () => before - (await desk.balance()) - made()).toBe(0);
  // With two made, this expects `6 done` and `3 cancelled`. The numbers are worked out once, which
  // is sound because the poll above has waited for files and balance to agree.
  await soon(() => texts(page(), 'aside div:has(> span:first-child) > span')).toEqual(
    expect.arrayContaining([`${4 + made()} done`, `${5 - made()} cancelled`]),
  );
  expect(made()).toBeLessThan(5);
});
