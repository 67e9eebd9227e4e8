// How long it takes from dropping a clip of a minute until its words stand in the window.
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { builtFile } from '../../engine/neural/builtFile.ts';
import { launchApp } from '../drivers/app.ts';
import { startBackend } from '../drivers/backend.ts';
import { longTalk } from '../fixtures/realVoices.ts';

const folder = mkdtempSync(join(tmpdir(), 'lumvex-speed-'));
const clip = join(folder, 'talk.mp4');
/**
 * The picture is endless and the talk may run over, so -t 60 below sets the length of the clip.
 * The sound is copied as it is, not encoded again.
 */
const inputs = ['-f', 'lavfi', '-i', 'color=s=640x360:r=25', '-i', await longTalk(folder, 1)];
execFileSync('ffmpeg', ['-v', 'error', ...inputs, '-t', '60', '-preset', 'ultrafast', '-c:a', 'copy', clip]);

/**
 * Has to be up before the app starts, which is given its address and a fresh account.
 */
const backend = await startBackend({ engineProgram: builtFile('lumvex-engine/engine.mjs') });
const { email, password } = await backend.createAccount();
const app = await launchApp({
  env: { LUMVEX_API_ORIGIN: backend.origin, LUMVEX_ADMIN_EMAIL: email, LUMVEX_ADMIN_PASSWORD: password },
});
try {
  // Far above the limit of 10 s, so that a slow run still prints its time and does not end in a
  // timeout.
  app.page.setDefaultTimeout(120_000);
  const press = async (label: string) =>
    (await app.page.waitForSelector(`button::-p-text(${label})`))!.click();
  await press('Edit');
  // Starting the app and opening the editor are not counted. The clock runs from just before the
  // drop until the first word is in the page.
  const startedAt = performance.now();
  await app.drop('::-p-text(Drop a clip)', clip);
  await press('Transcript');
  await app.page.waitForSelector('[data-word]');
  const seconds = (performance.now() - startedAt) / 1000;
  console.log(`the words of 60 s stand in the window after ${seconds.toFixed(1)} s (limit 10 s)`);
} finally {
  // The app goes first, while the backend that it talks to is still there.
  await app.close();
  await backend.remove();
  rmSync(folder, { recursive: true });
}
