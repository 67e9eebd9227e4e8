import { execFileSync, spawnSync } from 'node:child_process';
import { copyFileSync, existsSync, readdirSync, renameSync, writeFileSync } from 'node:fs';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { aboutVideo, UNTAGGED } from '../drivers/aboutVideo.ts';
import { click, focusedName, pressKeys, texts } from '../drivers/window/editorWindow.ts';
import { CARD, type ExportWindow, MAIN_BUTTON, openExportWindow } from '../drivers/window/exportWindow.ts';
import { type Footage, spokenFootage } from '../fixtures/spokenFootage.ts';

const PAID = 'reserved: settled';
const HANDED_BACK = 'reserved, refunded: refunded';

let desk: ExportWindow;
let talk: Footage;

beforeAll(async () => {
  const sentences = ['Welcome back to the show.', 'Today we talk about growing a small business.'];
  [desk, talk] = await Promise.all([
    openExportWindow(),
    spokenFootage({ sentences, width: 640, height: 360 }),
  ]);
});
afterAll(() => desk[Symbol.asyncDispose]());

const page = () => desk.app().page;
const soon = <T>(read: () => T) => expect.poll(read, { timeout: 120_000, interval: 20 });
const textOf = async (selector: string) => (await texts(page(), selector)).join();
const says = (text: string) => soon(() => textOf('body')).toContain(text);
const pressOnCard = async (label: string) =>
  (await page().waitForSelector(`${CARD} button::-p-text(${label})`))!.click();

async function cutWord(index: number): Promise<void> {
  await click(page(), 'Transcript');
  await page().waitForSelector('[role=option]', { timeout: 0 });
  await (await page().$$('[role=option]'))[index]!.click();
  await pressKeys(page(), 'Delete');
}

async function showVideos(): Promise<void> {
  await (await page().waitForSelector('[role=tab]::-p-text(Videos)'))!.click();
}

test('a clip is cut, priced, exported, charged and listed', async () => {
  const video = desk.at('out/first.mp4');
  const before = await desk.balance();
  await desk.dropClip(talk.path);
  await desk.stopFollowingSpeaker();
  await cutWord(0);
  await click(page(), 'Moody');
  await soon(() => textOf(MAIN_BUTTON)).toBe('Export · 1 tokens');

  await page().click(MAIN_BUTTON);
  await click(page(), '720p');
  await (await page().waitForSelector('dialog button::-p-text(Off)'))!.click();
  expect(await textOf('dialog')).toContain('nothing removed.');
  const barriers = await desk.inspect('export-dialog');
  await pressKeys(page(), 'Tab', 'Tab', 'Tab', 'Tab', 'Tab');
  expect(await focusedName(page())).toBe('720p');
  await pressKeys(page(), 'Shift+Tab', 'Shift+Tab', 'Enter');
  expect([await textOf('dialog'), await focusedName(page())]).toEqual(['', 'Export · 1 tokens']);
  await pressKeys(page(), 'Enter', 'Escape');
  expect([await textOf('dialog'), desk.app().dialogs.seen]).toEqual(['', []]);

  // Enter on an option confirms, and doesn't press the option. One more opens the dialog again.
  desk.app().dialogs.save(video);
  await pressKeys(page(), 'Enter', 'Tab', 'Tab', 'Enter', 'Enter');
  await soon(() => textOf(`${CARD} h2`)).toBe('Done');
  expect(await textOf('dialog')).toBe('');
  barriers.push(...(await desk.inspect('card-done')));
  await pressOnCard('Show in folder');
  await pressOnCard('Close');

  const { durationSec, ...about } = aboutVideo(video);
  const streams = [{ codec_name: 'h264', width: 720, height: 1280 }, { codec_name: 'aac' }];
  expect(about).toMatchObject({ ...UNTAGGED, streams });
  expect(talk.durationSec - durationSec).toBeGreaterThan(0.2);
  expect(talk.durationSec - durationSec).toBeLessThan(1.2);
  expect([desk.ledger(), await desk.balance()]).toEqual([[PAID], before - 1]);
  await soon(() => textOf('header')).toContain(`${before - 1} tokens`);
  await soon(() => desk.app().outside.revealed).toEqual([video]);

  await showVideos();
  expect(await textOf('aside li')).toContain('Exported');
  await cutWord(3);
  await showVideos();
  expect(await textOf('aside li')).toContain('Ready');

  await click(page(), 'Account');
  await click(page(), 'Exported videos');
  await page().waitForSelector('main li [style*=url]');
  expect(await textOf('main li strong')).toBe('first.mp4');
  barriers.push(...(await desk.inspect('exported-videos')));
  await pressKeys(page(), 'Escape');
  expect(barriers).toEqual([]);
});

async function startExport(name: string): Promise<void> {
  desk.app().dialogs.save(desk.at('out', name));
  await desk.confirmExport();
}
const reachesEngine = () => page().waitForSelector(`${CARD} li[class*=current]`, { timeout: 0 });

/** A stopped engine can't finish before the test has done what it came for. */
const signalEngines = (signal: 'STOP' | 'CONT' | 'KILL'): void => {
  const host = String(desk.app().host.process.pid);
  const { stdout } = spawnSync('pgrep', ['-P', host, '-f', 'lumvex-engine'], { encoding: 'utf8' });
  spawnSync('sh', ['-c', `kill -${signal} ${stdout.replaceAll('\n', ' ')}`]);
};

test('keys go to the title that is being typed when the card comes back, and never to the editor behind it', async () => {
  await startExport('behind.mp4');
  await reachesEngine();
  signalEngines('STOP');
  await pressOnCard('Run in background');
  await page().click('[data-overlay=title]');
  await click(page(), 'My title');
  await page().keyboard.type('How I lo');
  signalEngines('CONT');
  await soon(() => textOf(`${CARD} h2`)).toBe('Done');
  await page().keyboard.type('st it');
  expect(await page().$eval('textarea', ({ value }) => value)).toBe('How I lost it');

  await page().mouse.click(5, 400);
  await pressKeys(page(), 'ArrowRight', 's', ' ');
  expect([await textOf('[data-clock]'), await texts(page(), '[aria-label=Pause]')]).toEqual([
    expect.stringMatching(/^0:00/),
    [],
  ]);
  await pressOnCard('Close');
});

describe('money is never lost', () => {
  /** An export that never ends by itself: it writes its video into a pipe that nobody reads. */
  async function startEndlessExport(name: string): Promise<void> {
    execFileSync('mkfifo', [desk.at('out', name.replace('.mp4', '.part.mp4'))]);
    await startExport(name);
  }
  const ends = (name: string, ledger: string) =>
    soon(() => [desk.ledger().at(-1), existsSync(desk.at('out', name))]).toEqual([ledger, ledger === PAID]);

  test('Cancel before the run has an id', async () => {
    await (await page().waitForSelector(`${MAIN_BUTTON}[data-kind=go]`))!.click();
    desk.app().dialogs.save(desk.at('out/early.mp4'));
    desk.relay.behave('slow');
    await pressKeys(page(), 'Enter');
    await soon(desk.relay.held).toContain('/api/jobs/start');
    await pressOnCard('Cancel');
    desk.relay.behave('pass');
    await says('Export cancelled. 1 token was handed back.');
    await ends('early.mp4', HANDED_BACK);
  });

  test('Cancel just as the video is saved', async () => {
    await page().evaluate((card) => {
      const stop = window.lumvex.onProgress((event) => {
        if (event.type !== 'stage' || event.stage !== 'done') return;
        document.querySelector<HTMLElement>(`${card} button[title^=Stop]`)!.click();
        stop();
      });
    }, CARD);
    await startExport('late.mp4');
    await says('The export had already finished, so it was saved and charged.');
    await ends('late.mp4', PAID);
  });

  test('no room for the job file', async () => {
    renameSync(desk.at('tmp'), desk.at('tmp-away'));
    await startExport('no-room.mp4');
    await soon(() => textOf(`${CARD} [role=alert]`)).toContain('1 token was handed back.');
    renameSync(desk.at('tmp-away'), desk.at('tmp'));
    await ends('no-room.mp4', HANDED_BACK);
    await pressOnCard('Close');
  });

  test('the engine is killed while the backend is gone', async () => {
    await startEndlessExport('killed.mp4');
    await reachesEngine();
    desk.relay.behave('down');
    await soon(() => {
      signalEngines('KILL');
      return textOf(`${CARD} h2`);
    }).toBe('Export failed');
    const barriers = await desk.inspect('card-failed');
    expect(desk.ledger().at(-1)).toBe('reserved: active');
    desk.relay.behave('pass');
    await says('1 token was handed back.');
    await ends('killed.mp4', HANDED_BACK);
    await pressOnCard('Close');
    expect(barriers).toEqual([]);
  });

  test('a second export can’t take the file of one that still runs', async () => {
    await startExport('twice.mp4');
    await reachesEngine();
    signalEngines('STOP');
    const barriers = await desk.inspect('card-running');
    desk.app().dialogs.save(desk.at('out/twice.mp4'));
    // The card keeps the pointer from the button, but not the keyboard. The third press opens the dialog again.
    await page().focus(MAIN_BUTTON);
    await pressKeys(page(), 'Enter', 'Enter', 'Enter');
    await soon(() => textOf(`${CARD} [role=alert]`)).toMatch(
      /still writing that file.*1 token was handed back/,
    );
    expect(await textOf('dialog')).toBe('');
    signalEngines('CONT');
    await says('Exported twice.mp4');
    await soon(() => desk.ledger().slice(-2)).toEqual([PAID, HANDED_BACK]);
    await pressOnCard('Close');
    expect(barriers).toEqual([]);
  });

  test('the session is revoked', async () => {
    await startExport('revoked.mp4');
    await reachesEngine();
    signalEngines('STOP');
    await desk.person.ask('/api/auth/revoke-other-sessions', {});
    // A new page notices the loss at once, and has no session with which to end the job.
    await page().reload();
    await page().waitForSelector('input[type=password]');
    signalEngines('CONT');
    await ends('revoked.mp4', PAID);
    await page().type('input[type=email]', desk.person.email);
    await page().type('input[type=password]', `${desk.person.password}\n`);
    await says('The job you started earlier has finished.');
    await desk.dropClip(talk.path);
    await desk.stopFollowingSpeaker();
  });

  test('the page is reloaded', async () => {
    await startExport('reloaded.mp4');
    await reachesEngine();
    signalEngines('STOP');
    await page().reload();
    signalEngines('CONT');
    await says('The job you started earlier has finished.');
    await ends('reloaded.mp4', PAID);
  });

  test('the window is closed', async () => {
    await desk.dropClip(talk.path);
    await startEndlessExport('closed.mp4');
    await reachesEngine();
    await desk.launchAgain();
    await says('The job you started earlier did not finish. 1 token was handed back.');
    await ends('closed.mp4', HANDED_BACK);
    expect(readdirSync(desk.at('out')).filter((name) => name.includes('.part'))).toEqual([]);
  });
});

test('a late price never replaces a newer one', async () => {
  const longer = await spokenFootage({ seconds: 20, width: 160, height: 90 });
  await page().reload();
  await click(page(), 'Edit');
  const asked = () => desk.relay.held().filter((path) => path.endsWith('/estimate')).length;
  await soon(() => textOf(MAIN_BUTTON)).toBe('Select a clip');
  desk.relay.behave('slow');
  await desk.dropClip(talk.path);
  await soon(asked).toBe(1);
  await showVideos();
  await desk.app().drop('::-p-text(Add videos)', longer.path);
  await (await page().waitForSelector('aside li:nth-child(2) button'))!.click();
  await soon(asked).toBe(2);
  while (asked() === 2) desk.relay.deliverNewest();
  await soon(() => textOf(MAIN_BUTTON)).toBe('Export · 2 tokens');
  desk.relay.behave('pass');
  // By the time that a later request is answered, the old price has arrived.
  await page().evaluate((origin) => window.lumvex.apiFetch(`${origin}/api/me`, {}), desk.relay.origin);
  expect(await textOf(MAIN_BUTTON)).toBe('Export · 2 tokens');
});

test('no export is offered of a file that is no video', async () => {
  writeFileSync(desk.at('notes.mp4'), 'notes');
  await page().reload();
  await desk.dropClip(desk.at('notes.mp4'));
  await soon(() => textOf(MAIN_BUTTON)).toBe("Can't be read");
});

test('a video that another one has replaced is heard and shown again before it is paid for', async () => {
  const take = desk.at('take.mp4');
  copyFileSync(talk.path, take);
  await page().reload();
  await desk.dropClip(take);
  const jobs = desk.ledger().length;
  await click(page(), 'Transcript');
  await says('Welcome');
  const shown = () => page().$eval('main video', (video) => (video as HTMLVideoElement).src);
  await showVideos();
  await page().waitForSelector('aside li img');
  const listed = () => page().$eval('aside li img', (picture) => (picture as HTMLImageElement).src);
  const before = [await shown(), await listed()];
  const sentences = ['Money is not everything.'];
  const other = await spokenFootage({ sentences, photo: 3, width: 640, height: 360 });
  copyFileSync(other.path, take);
  await desk.confirmExport();
  await says('“take.mp4” was replaced by another video since it was opened.');
  await soon(shown).not.toBe(before[0]);
  await soon(listed).not.toBe(before[1]);
  await click(page(), 'Transcript');
  await soon(() => textOf('[role=option]')).toMatch(/money/i);
  expect(desk.ledger()).toHaveLength(jobs);
});
