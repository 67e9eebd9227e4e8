import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import puppeteer, { type Page } from 'puppeteer-core';
import { findBrowser } from '../../desktop/browser/findBrowser.ts';
import { onPath } from '../../desktop/system/onPath.ts';
import { openScreen } from '../drivers/screen.ts';

/**
 * Warm start of the whole app against the browser alone with a blank page, both from the start of their process to the
 * first paint in a real window. Taken in turns, so that other work on the machine slows both alike.
 */
const ROUNDS = 7;
const TARGET = 1.3;

const folder = mkdtempSync(join(tmpdir(), 'tessary-speed-'));
const screen = await openScreen();

/** When the page first painted, on the computer's clock. */
const FIRST_PAINT = `new Promise((painted) => new PerformanceObserver((list) => {
  for (const { name, startTime } of list.getEntries())
    if (name === 'first-paint') painted(performance.timeOrigin + startTime);
}).observe({ type: 'paint', buffered: true }))`;

async function attach(profile: string): Promise<Page> {
  const file = join(profile, 'DevToolsActivePort');
  for (;;) {
    const [port, path] = existsSync(file) ? readFileSync(file, 'utf8').split('\n') : [];
    if (port && path) {
      const browser = await puppeteer.connect({
        browserWSEndpoint: `ws://127.0.0.1:${port}${path}`,
        defaultViewport: null,
      });
      const target = await browser.waitForTarget(
        (one) => one.type() === 'page' && /^http.*html|blank/.test(one.url()),
      );
      return (await target.page())!;
    }
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
}

async function firstPaint(profile: string, start: () => ChildProcess): Promise<number> {
  rmSync(join(profile, 'DevToolsActivePort'), { force: true });
  const startedAt = Date.now();
  const child = start();
  const ended = once(child, 'exit');
  const page = await attach(profile);
  // A page that still arrives takes the question with it.
  let paintedAt: number | null = null;
  while (paintedAt === null)
    paintedAt = (await page.evaluate(FIRST_PAINT).catch(() => null)) as number | null;
  await page.browser().disconnect();
  child.kill();
  await ended;
  return paintedAt - startedAt;
}

const env = { ...process.env, DISPLAY: screen.display };
const bareProfile = join(folder, 'bare');
const bare = () =>
  firstPaint(bareProfile, () => {
    const asRoot = process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : [];
    const page = '--app=data:text/html,<title>blank</title>.';
    const args = [
      `--user-data-dir=${bareProfile}`,
      '--no-first-run',
      '--remote-debugging-port=0',
      ...asRoot,
      page,
    ];
    return spawn(onPath('chromium') ?? findBrowser(), args, { env, stdio: 'ignore' });
  });

const userData = join(folder, 'app');
const appEnv = {
  ...env,
  // The link scheme is registered there, and not with the desktop of whoever measures.
  XDG_DATA_HOME: folder,
  XDG_CONFIG_HOME: folder,
  TESSARY_USER_DATA: userData,
  TESSARY_DEBUG_PORT: '0',
  TESSARY_HEADLESS: undefined,
  TESSARY_BACKEND_DATA: join(folder, 'backend'),
  LUMVEX_API_ORIGIN: '',
  LUMVEX_ADMIN_EMAIL: '',
};
const startOf = (program: string) => () =>
  firstPaint(join(userData, 'browser'), () =>
    spawn(process.execPath, [program], { env: appEnv, stdio: 'ignore' }),
  );
const app = startOf('build/host/host.mjs');
const script = startOf('scripts/start.mjs');

const median = (times: number[]) => [...times].sort((a, b) => a - b)[Math.floor(times.length / 2)]!;

// The first start of each makes its profile.
await bare();
await app();
const times = { bare: [] as number[], app: [] as number[], script: [] as number[] };
for (let round = 0; round < ROUNDS; round++) {
  times.bare.push(await bare());
  times.app.push(await app());
  times.script.push(await script());
}
const tell = (what: string, own: number[], target: string) => {
  // Each round's own ratio: the machine may be busier in one round than in the next.
  const ratio = median(own.map((time, round) => time / times.bare[round]!));
  console.log(
    `${what} to first paint: ${ratio.toFixed(2)} × the bare browser (target: ${target}); ` +
      `medians ${Math.round(median(own))} ms and ${Math.round(median(times.bare))} ms`,
  );
};
tell('warm start', times.app, `at most ${TARGET}`);
tell('the start script with its checks and its backend', times.script, 'under 3 s');
await screen.close();
rmSync(folder, { recursive: true, force: true });
