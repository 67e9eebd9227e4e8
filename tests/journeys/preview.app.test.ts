/*
 * Checks the preview of a dropped clip against a real backend, app and recogniser: picture,
 * transcript, reuse of the cached result, and cancelling. One spoken clip with a known text is
 * made at the start and serves both tests. What the window can't show is read from the host's log
 * and from the list of running processes.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { previewRunId } from '../../shared/records/preview.ts';
import { launchApp, type TestApp } from '../drivers/app.ts';
import { startBackend, type TestBackend } from '../drivers/backend.ts';
import { engineProgram } from '../drivers/engineProgram.ts';
import { wordErrorRate } from '../drivers/wordErrorRate.ts';
import { type Footage, spokenFootage } from '../fixtures/spokenFootage.ts';

const TALK = [
  'What was the biggest mistake you ever made?',
  'I hired forty people in three months.',
  'By the end of the year, we had lost two million dollars.',
];

const folder = mkdtempSync(join(tmpdir(), 'tessary-preview-'));
let program: string;
let backend: TestBackend;
let app: TestApp;
let talk: Footage;
beforeAll(async () => {
  // The order matters: the backend needs the engine program, and the app needs the backend's
  // address and account in its environment.
  program = await engineProgram();
  backend = await startBackend({ engineProgram: program });
  const { email, password } = await backend.createAccount();
  [app, talk] = await Promise.all([
    launchApp({
      env: {
        LUMVEX_API_ORIGIN: backend.origin,
        LUMVEX_ADMIN_EMAIL: email,
        LUMVEX_ADMIN_PASSWORD: password,
      },
    }),
    spokenFootage({ width: 320, height: 180, frameRate: 10, sentences: TALK }),
  ]);
  // Encoders and the recogniser give way to everything else that runs on the machine.
  app.page.setDefaultTimeout(0);
});
afterAll(async () => {
  await app?.close();
  await backend.remove();
  rmSync(folder, { recursive: true });
});

/**
 * The recogniser counts as running while any command line on the machine contains the path of the
 * engine program.
 */
const isListening = (): boolean =>
  execFileSync('ps', ['-eo', 'args'], { encoding: 'utf8' }).includes(program);
/**
 * Has no limit of its own, so a state that never comes is ended by the test's timeout.
 */
const until = async (isSo: () => boolean): Promise<void> => {
  while (!isSo()) await new Promise((resolve) => setTimeout(resolve, 10));
};

test('a dropped clip that the window can’t decode plays, with its pictures and words, heard only once', async () => {
  const { page, host } = app;
  const clip = join(folder, 'talk.avi');
  execFileSync('ffmpeg', ['-v', 'error', '-i', talk.path, '-c:v', 'mpeg4', '-bf', '2', '-c:a', 'mp3', clip]);
  const press = async (label: string) => (await page.waitForSelector(`button::-p-text(${label})`))!.click();
  await press('Edit');
  await app.drop('::-p-text(Drop a clip)', clip);
  // The source is only 180 pixels high, so a height of 720 shows that a converted preview is
  // playing and not the dropped file.
  await page.waitForFunction(
    () =>
      document.querySelector('video')?.videoHeight === 720 &&
      !document.body.textContent.includes('ready to play'),
  );
  await page.click('[aria-label=Play]');
  // A time past 0.2 s shows that playback really moves on, not only that the video has loaded.
  await page.waitForFunction(() => document.querySelector('video')!.currentTime > 0.2);
  // The track's first row is empty until the filmstrip has come.
  await page.waitForFunction(() =>
    [...document.querySelectorAll('canvas')].some(
      (canvas) => canvas.getContext('2d')?.getImageData(5, 0, 1, 1).data[3],
    ),
  );
  await press('Transcript');
  await page.waitForSelector('[data-word]');
  const heard = await page.$$eval('[data-word]', (words) => words.map((word) => word.textContent).join(' '));
  // The spoken text has 27 words, so by the usual definition up to 4 wrong, missing or added words
  // pass.
  expect(wordErrorRate(TALK.join(' '), heard)).toBeLessThan(0.15);

  const durationSec = await page.evaluate((path) => window.lumvex.probeDuration(path), clip);
  // Asks for the same clip once more; the log line checked below tells that the answer came from
  // disk.
  const again = await page.evaluate(
    (path, seconds) => window.lumvex.previewCaptions(path, seconds, 'English', undefined, { fillers: true }),
    clip,
    durationSec,
  );
  expect(again).toMatchObject({ title: TALK[0] });
  expect(host.log()).toContain('preview from disk cache');
  const mute = await spokenFootage({ width: 320, height: 180, frameRate: 10, sound: false, seconds: 1 });
  const silence = await page.evaluate((path) => window.lumvex.previewCaptions(path, 1, 'English'), mute.path);
  // A clip without sound gives an empty result, not the null that a cancelled preview gives.
  expect(silence).toEqual({ words: [], title: '' });
  // With the log, which tells why a busy machine has heard it twice.
  expect(host.log().match(/preview transcribed/g), host.log()).toHaveLength(1);
});

test('a preview that is cancelled stops the recogniser', async () => {
  const { page } = app;
  // Not awaited here, because the cancel has to be sent while this call is still open.
  const answer = page.evaluate(
    (path) => window.lumvex.previewCaptions(path, 0, 'English', { start: 1, end: 9 }),
    talk.path,
  );
  // Cancelling before the process has started would not show that a running recogniser is stopped.
  await until(isListening);
  // The run's id is derived from the clip's path, so the caller can cancel without having been
  // told an id.
  await page.evaluate((runId) => window.lumvex.cancelRender(runId), previewRunId(talk.path));
  expect(await answer).toBeNull();
  await until(() => !isListening());
});
