import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import sharp from 'sharp';
import { expect, it, onTestFinished } from 'vitest';
import type { DeskAnswer, DeskQuestion } from '../../desktop/system/testDesk.ts';
import { launchApp } from '../drivers/app.ts';
import { startHost } from '../drivers/host.ts';
import { scratchFolder } from '../drivers/scratchFolder.ts';
import { openScreen } from '../drivers/screen.ts';

it('`npm start` shows the page in a real window beside its own backend, which comes back after a crash, and Ctrl+C ends both', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tessary-start-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  // Or it would install them, which takes longer than all of this.
  for (const program of ['zenity', 'notify-send']) symlinkSync('/bin/false', join(folder, program));
  await using screen = await openScreen();
  await using app = await launchApp({
    program: fileURLToPath(new URL('../../scripts/start.mjs', import.meta.url)),
    env: {
      PATH: folder + delimiter + process.env.PATH,
      DISPLAY: screen.display,
      TESSARY_HEADLESS: undefined,
      // None that the system gives away: another test could get it while the backend is down.
      TESSARY_BACKEND_PORT: String(20_000 + (process.pid % 10_000)),
      TESSARY_BACKEND_DATA: join(folder, 'backend'),
      // Empty, so that the checkout's own ".env" is neither used nor written.
      LUMVEX_API_ORIGIN: '',
      LUMVEX_ADMIN_EMAIL: '',
    },
  });
  const { page, host } = app;
  await page.waitForSelector('input[type=password]');
  await expect.poll(screen.windows).toMatch(/"Tessary": .* 1280x820/);
  // No bar of the browser's own takes room from the page; only its frame does, where no window manager draws one.
  expect(await page.evaluate(() => innerHeight)).toBeGreaterThan(770);
  await page.addStyleTag({ content: 'html { background: rgb(8 248 8) } body { display: none }' });
  const onScreen = async () => (await sharp(screen.picture()).stats()).dominant;
  await expect.poll(onScreen, { interval: 300 }).toEqual({ r: 8, g: 248, b: 8 });

  await host.logged('backend ready');
  const origin = await page.evaluate(() => window.lumvexConfig.backendOrigin);
  const reply = await page.evaluate((url) => window.lumvex.apiFetch(url), `${origin}/api/me`);
  expect(reply.status).toBe(401);

  execFileSync('pkill', ['-KILL', '-P', String(host.process.pid), '-f', 'backend/server.mjs']);
  await host.logged('backend has stopped');
  const answers = () => fetch(`${origin}/api/me`).then(({ status }) => status, String);
  await expect.poll(answers, { interval: 200 }).toBe(401);

  host.process.kill('SIGINT');
  expect(await host.exited).toBe(0);
  await expect(fetch(origin)).rejects.toThrow();
});

it('a browser that shows no window is told in a dialog, which stays until it was read', async () => {
  const userData = scratchFolder();
  const host = startHost({
    program: fileURLToPath(new URL('../../build/host/host.mjs', import.meta.url)),
    args: [],
    userData,
    workingFolder: userData,
    env: { TESSARY_TEST_DESK: '1', TESSARY_USER_DATA: userData, TESSARY_BROWSER: '/bin/false' },
  });
  const [question] = (await once(host.process, 'message')) as [DeskQuestion];
  expect(question).toMatchObject({
    desk: 'message',
    details: { message: expect.stringMatching(/^The browser ended/) },
  });
  // Somebody reads it; a host that doesn’t wait has ended meanwhile.
  await new Promise((resolve) => setTimeout(resolve, 500));
  host.process.send({ desk: 'answer', id: question.id, value: 0 } satisfies DeskAnswer);
  expect(await host.exited).toBe(1);
});
