import { copyFileSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFailed, test } from 'vitest';
import { CLOSE_LIMIT_MS } from '../drivers/app.ts';
import { makeNumberedVideo } from '../drivers/numberedVideo.ts';
import { scratchFolder } from '../drivers/scratchFolder.ts';
import { canMountDrive, mountDrive } from '../drivers/stoppableDrive.ts';
import { launchHearing } from '../drivers/window/editedClip.ts';
import { click, pressKeys } from '../drivers/window/editorWindow.ts';

const NAMES = ['one.mp4', 'two.mp4', 'three.mp4', 'four.mp4', 'five.mp4'];

test.runIf(canMountDrive)('a drive that stops answering holds up nothing else', async () => {
  const [videos, folder] = [scratchFolder(), scratchFolder()];
  const local = join(folder, 'local.mp4');
  makeNumberedVideo(local, { sec: 5 });
  for (const name of NAMES) copyFileSync(local, join(videos, name));
  using drive = await mountDrive(videos);
  const { app, close } = await launchHearing([{ word: 'Hello', start: 0.5, end: 1 }], 'Hello');
  const { page } = app;
  onTestFailed(close);
  const [first, ...others] = NAMES.map((name) => join(drive.path, name));
  await (await page.waitForSelector('header button::-p-text(Edit)'))!.click();
  await app.drop('::-p-text(Drop a clip)', first!);
  await app.drop('::-p-text(Add videos)', ...others);
  await page.waitForSelector(`::-p-text(${NAMES.at(-1)})`);
  const saveAs = async (name: string) => {
    app.dialogs.save(join(folder, `${name}.tessary`));
    await pressKeys(page, 'Control+Shift+s');
    await expect.poll(() => page.title()).toBe(`${name} — Tessary`);
  };
  await saveAs('Near');
  copyFileSync(join(folder, 'Near.tessary'), join(videos, 'Far.tessary'));
  await app.drop('body', join(drive.path, 'Far.tessary'));
  await expect.poll(() => page.title()).toBe('Far — Tessary');

  drive.stop();
  for (const name of NAMES) await (await page.waitForSelector(`::-p-text(${name})`))!.click();
  await click(page, 'Moody');
  await pressKeys(page, 'Control+s');
  await page.waitForSelector("::-p-text(Its disk doesn't answer.)");
  await saveAs('Talk');
  await click(page, 'Warm');
  await expect.poll(() => readFileSync(join(folder, 'Talk.tessary'), 'utf8')).toContain('warm');
  expect(await page.evaluate((path) => window.lumvex.clipsHash(path), local)).toHaveLength(64);
  const askedToEndAt = performance.now();
  await close();
  // Then the driver kills a host that doesn't end.
  expect(performance.now() - askedToEndAt).toBeLessThan(CLOSE_LIMIT_MS);
  expect(app.host.log()).not.toContain('did not confirm its saves');
});
