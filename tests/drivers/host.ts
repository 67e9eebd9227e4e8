import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { HOST_ENVIRONMENT } from '../../scripts/hostProcess.mjs';

export interface TestHost {
  readonly process: ChildProcess;
  /** What the host has written so far: its log file, then its output. */
  log(): string;
  /** Settles once the log holds the text; fails, showing the log, when the host ends or falls silent without it. */
  logged(text: string | RegExp): Promise<void>;
  /** The exit code; null when a signal ended it. */
  readonly exited: Promise<number | null>;
}

interface HostOptions {
  program: string;
  args: readonly string[];
  userData: string;
  workingFolder: string;
  env: Readonly<Record<string, string | undefined>>;
}

const LOOK_MS = 15;
const SILENCE_LIMIT_MS = 120_000;

export function startHost({ program, args, userData, workingFolder, env }: HostOptions): TestHost {
  const child = spawn(process.execPath, ['--enable-source-maps', program, ...args], {
    cwd: workingFolder,
    env: { ...process.env, ...HOST_ENVIRONMENT, ...env },
    stdio: ['ignore', 'pipe', 'pipe', 'ipc'],
  });
  let output = '';
  for (const stream of [child.stdout, child.stderr])
    stream?.setEncoding('utf8').on('data', (text: string) => {
      output += text;
    });
  let hasExited = false;
  const exited = new Promise<number | null>((resolve) => {
    child.once('close', (code) => {
      hasExited = true;
      resolve(code);
    });
  });
  const log = () => {
    const file = join(userData, 'logs/main.log');
    return (existsSync(file) ? readFileSync(file, 'utf8') : '') + output;
  };
  return {
    process: child,
    log,
    exited,
    async logged(text) {
      const isThere = () => (typeof text === 'string' ? log().includes(text) : text.test(log()));
      for (const startedAt = Date.now(); !isThere(); ) {
        if (hasExited) throw new Error(`The host ended without logging ${text}:\n${log()}`);
        if (Date.now() - startedAt > SILENCE_LIMIT_MS)
          throw new Error(`The host did not log ${text}:\n${log()}`);
        await new Promise((resolve) => setTimeout(resolve, LOOK_MS));
      }
    },
  };
}
