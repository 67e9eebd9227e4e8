import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchApp, type TestApp } from '../drivers/app.ts';
import { startBackend, type TestBackend } from '../drivers/backend.ts';
import { openNumbered, shownFrames, slowProxies, watchPlayback } from '../drivers/window/clipsWindow.ts';
import { click } from '../drivers/window/editorWindow.ts';

const folder = mkdtempSync(join(tmpdir(), 'tessary-clips-'));
let backend: TestBackend;
let app: TestApp;

beforeAll(async () => {
  backend = await startBackend();
  const { email, password } = await backend.createAccount();
  const account = {
    LUMVEX_API_ORIGIN: backend.origin,
    LUMVEX_ADMIN_EMAIL: email,
    LUMVEX_ADMIN_PASSWORD: password,
  };
  app = await launchApp({ env: { ...account, ...slowProxies(folder, 2.5) } });
});
afterAll(async () => {
  await app.close();
  await backend.remove();
  rmSync(folder, { recursive: true, force: true });
});

test('a file that needs a proxy plays on through its reloads, both panes in step, and stops at the clip’s end', {
  timeout: 180_000,
}, async () => {
  const { page } = app;
  await openNumbered(app, join(folder, 'talk.mkv'), {
    sec: 34,
    clipEnd: 15,
    options: ['-c:v', 'mpeg4', '-q:v', '2'],
  });
  await click(page, 'Replay');
  const seen = await watchPlayback(page, 15);
  expect(new Set(seen.map(({ src }) => src)).size).toBeGreaterThan(1);
  expect(seen.filter(({ sec }, i) => sec < (seen[i - 1]?.sec ?? 0) - 0.5)).toEqual([]);

  await page.waitForSelector('[aria-label=Play]');
  await expect.poll(() => shownFrames(page), { timeout: 60_000 }).toEqual({ source: 450, panes: [450, 450] });
});
