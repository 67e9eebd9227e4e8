import { spawn } from 'node:child_process';
import type { Readable, Writable } from 'node:stream';
import { type BrowserSettings, browserArguments } from './browserArguments.ts';
import { createDebugPipe, type DebugPipe } from './debugPipe.ts';
import { removeSocketFolder } from './freeProfile.ts';
import { quietProfile } from './quietProfile.ts';

export interface Browser {
  readonly pid: number;
  readonly pipe: DebugPipe;
  /** Settles when the browser's process has ended, with the last of what it had to say. */
  readonly exited: Promise<string>;
  /** Lets the browser write its profile and end; ends it by force when it doesn't. */
  close(): Promise<void>;
  /** Ends the browser and all of its processes at once. */
  kill(): void;
}

const CLOSE_LIMIT_MS = 4000;
const KEPT_ERROR_TEXT = 2000;

export const isRoot = () => process.getuid?.() === 0;

export function startBrowser(program: string, settings: BrowserSettings): Browser {
  if (settings.window) quietProfile(settings.profile);
  const child = spawn(program, browserArguments(settings, isRoot()), {
    stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
    // A process group of its own: Ctrl+C in a terminal reaches the host alone, which then quits in order.
    detached: process.platform !== 'win32',
    windowsHide: false,
  });
  const [, , errors, output, input] = child.stdio as [null, null, Readable, Writable, Readable];

  let said = '';
  errors.setEncoding('utf8').on('data', (text: string) => {
    said = (said + text).slice(-KEPT_ERROR_TEXT);
  });

  /** Afterwards the profile may be another browser's. */
  let isOver = false;
  const kill = () => {
    if (child.pid === undefined) return;
    try {
      if (process.platform === 'win32') child.kill('SIGKILL');
      else process.kill(-child.pid, 'SIGKILL');
    } catch {
      // The group is gone already.
    }
    if (!isOver) removeSocketFolder(settings.profile);
  };
  const exited = new Promise<string>((resolve) => {
    child.once('error', (error) => resolve(error.message));
    child.once('exit', () => {
      // Helpers that outlive their browser would hold the profile.
      kill();
      isOver = true;
      resolve(said);
    });
  });

  const pipe = createDebugPipe(output, input);
  return {
    pid: child.pid ?? 0,
    pipe,
    exited,
    kill,
    async close() {
      pipe.tell('Browser.close');
      const limit = setTimeout(kill, CLOSE_LIMIT_MS);
      await exited;
      clearTimeout(limit);
    },
  };
}
