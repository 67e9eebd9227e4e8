import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import puppeteer, { type Browser, type Page } from 'puppeteer-core';
import { sitAtDesk, type TestDialogs, type TestOutside } from './desk.ts';
import { startHost, type TestHost } from './host.ts';
import { dropFiles } from './window/dropFiles.ts';

interface LaunchOptions {
  /** Kept after closing, for a second launch; without it the app gets a folder that goes with it. */
  userData?: string;
  /** Undefined takes a variable away. */
  env?: Readonly<Record<string, string | undefined>>;
  args?: readonly string[];
  workingFolder?: string;
  /** Default: the built host. */
  program?: string;
}

export interface TestApp extends AsyncDisposable {
  /** The real window's page. */
  readonly page: Page;
  readonly host: TestHost;
  readonly dialogs: TestDialogs;
  /** What left the app: links, revealed files, notes. */
  readonly outside: TestOutside;
  readonly userData: string;
  /** Lets go of files over an element, as a person does with the mouse. */
  drop(selector: string, ...paths: string[]): Promise<void>;
  /** Quits as a person would and checks that no process stays behind. */
  close(): Promise<void>;
}

const HOST = fileURLToPath(new URL('../../build/host/host.mjs', import.meta.url));
/** Only for what hangs, like the others here: on a busy machine a start has taken half a minute. */
const START_LIMIT_MS = 120_000;
/** Less than a test may take, so that the failure names what was waited for. */
const WAIT_LIMIT_MS = 240_000;
const ANSWER_LIMIT_MS = 590_000;
export const CLOSE_LIMIT_MS = 60_000;
const END_LIMIT_MS = 20_000;

/** The window waits at an empty document first, and the editor's first picture comes after its document. */
const STANDS = `location.protocol.startsWith('http') && document.readyState === 'complete' &&
  document.querySelector('#root:empty') === null`;

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Processes whose command names the folder: the browsers of one app. */
const processesOf = (userData: string): string[] =>
  execFileSync('ps', ['-ww', '-eo', 'pid=,args='], { encoding: 'utf8' })
    .split('\n')
    .filter((line) => line.includes(`--user-data-dir=${userData}/`) && !line.includes('<defunct>'))
    .map((line) => `${line.trim().slice(0, 100)}…`);

/** Killed processes take a moment to go. */
export async function lastingProcesses(userData: string): Promise<string[]> {
  for (const startedAt = Date.now(); Date.now() - startedAt < END_LIMIT_MS; await pause(20))
    if (processesOf(userData).length === 0) return [];
  return processesOf(userData);
}

async function attach(userData: string, host: TestHost): Promise<Browser> {
  const file = join(userData, 'browser/DevToolsActivePort');
  let ended = false;
  host.exited.then(() => {
    ended = true;
  });
  for (const startedAt = Date.now(); Date.now() - startedAt < START_LIMIT_MS; await pause(10)) {
    if (ended) throw new Error(`The app ended while it started:\n${host.log()}`);
    const [port, path] = existsSync(file) ? readFileSync(file, 'utf8').split('\n') : [];
    if (port && path)
      return puppeteer.connect({
        browserWSEndpoint: `ws://127.0.0.1:${port}${path}`,
        defaultViewport: null,
        // Else three minutes end every wait, whatever limit it has of its own.
        protocolTimeout: ANSWER_LIMIT_MS,
        // Watching requests copies every answer: media would load at half its speed.
        networkEnabled: false,
      });
  }
  throw new Error(`The app opened no window:\n${host.log()}`);
}

/**
 * Starts the app and attaches to its window. `await using app = await launchApp()` closes it when the test ends,
 * also when the test fails.
 */
export async function launchApp(options: LaunchOptions = {}): Promise<TestApp> {
  const folder = mkdtempSync(join(tmpdir(), 'tessary-app-'));
  const userData = options.userData ?? join(folder, 'data');
  const home = join(folder, 'home');
  mkdirSync(home);
  // Left from an earlier launch, it would lead to a browser that is gone.
  rmSync(join(userData, 'browser/DevToolsActivePort'), { force: true });

  const host = startHost({
    program: options.program ?? HOST,
    args: options.args ?? [],
    userData,
    workingFolder: options.workingFolder ?? folder,
    env: {
      HOME: home,
      XDG_CONFIG_HOME: undefined,
      XDG_DATA_HOME: undefined,
      XDG_CACHE_HOME: join(tmpdir(), 'tessary-test-cache'),
      TESSARY_DEBUG_PORT: '0',
      TESSARY_HEADLESS: '1',
      // The tests' backend runs as long as they do: on a busy machine a limit would leave the window at the sign-in form.
      TESSARY_BACKEND_PID: options.env?.LUMVEX_ADMIN_EMAIL && String(process.pid),
      // On a busy machine the page has taken nearly all of the usual time for its last saves.
      TESSARY_SAVE_LIMIT_MS: '30000',
      TESSARY_TEST_DESK: '1',
      TESSARY_USER_DATA: userData,
      ...options.env,
    },
  });
  const desk = sitAtDesk(host.process);
  let browser: Browser | null = null;

  const close = async () => {
    host.process.kill('SIGTERM');
    const limit = setTimeout(() => host.process.kill('SIGKILL'), CLOSE_LIMIT_MS);
    await host.exited;
    clearTimeout(limit);
    await browser?.disconnect();
    const left = await lastingProcesses(userData);
    rmSync(folder, { recursive: true, force: true, maxRetries: 3 });
    if (left.length > 0) throw new Error(`The app left processes behind:\n${left.join('\n')}`);
  };

  try {
    browser = await attach(userData, host);
    const target = await browser.waitForTarget(
      (one) => one.type() === 'page' && one.url().startsWith('http'),
      {
        timeout: START_LIMIT_MS,
      },
    );
    const page = (await target.page())!;
    // The browser driver's own half minute is too short for a picture that an encoder makes on a busy machine.
    page.setDefaultTimeout(WAIT_LIMIT_MS);
    await page.waitForFunction(STANDS);
    return {
      page,
      host,
      ...desk,
      userData,
      drop: (selector, ...paths) => dropFiles(page, selector, paths),
      close,
      [Symbol.asyncDispose]: close,
    };
  } catch (error) {
    await close().catch(() => {});
    throw error;
  }
}
