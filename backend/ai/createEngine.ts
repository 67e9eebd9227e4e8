import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { constants, setPriority, tmpdir } from 'node:os';
import { join } from 'node:path';
import { isRec, isStr } from '../../shared/general/typeGuards.ts';

/** A failed pass; the message is the engine's own and can be shown to users. */
class EngineFailure extends Error {
  override name = 'EngineFailure';
}

interface EngineRun {
  pass: string;
  /** Gets the run's own folder, which is gone afterwards. */
  job: (folder: string) => Promise<object>;
  threads: number;
  /** Stops the engine and everything it started. */
  signal: AbortSignal;
}

const ERRORS_KEPT = 2000;

interface Ending {
  code: number | null;
  lines: string[];
  /** The last part of the engine's stderr. */
  errors: string;
}

/** The outputs that the pass named, or what it failed with. */
function readEnding({ code, lines, errors }: Ending): string {
  for (const line of lines.toReversed()) {
    let told: unknown;
    try {
      told = JSON.parse(line);
    } catch {
      continue;
    }
    if (!isRec(told)) continue;
    if (told.type === 'error') throw new EngineFailure(String(told.message), { cause: errors });
    const output = told.type === 'done' && Array.isArray(told.outputs) ? told.outputs[0] : null;
    if (isStr(output)) return output;
  }
  throw new Error(`the engine ended with code ${code} and without an answer: ${errors}`);
}

/** Runs the engine's speech passes, one child process for each run. */
export function createEngine(program: string) {
  const start = ({ pass, threads, signal }: EngineRun, folder: string): Promise<Ending> =>
    new Promise((resolve, reject) => {
      const args = [program, '--job', join(folder, 'job.json'), '--pass', pass, '--workdir', folder];
      // It holds its input open: when this process dies, the engine stops.
      const child = spawn(process.execPath, args, {
        env: { ...process.env, LUMVEX_THREADS: String(threads) },
        stdio: 'pipe',
      });
      if (child.pid !== undefined) {
        try {
          // A low priority keeps the editor on the same machine responsive.
          setPriority(child.pid, constants.priority.PRIORITY_BELOW_NORMAL);
        } catch {
          // It has ended already, or the system refuses.
        }
      }
      const stop = (): void => void child.kill();
      signal.addEventListener('abort', stop, { once: true });
      let output = '';
      let errors = '';
      child.stdout.setEncoding('utf8').on('data', (text: string) => {
        output += text;
      });
      child.stderr.setEncoding('utf8').on('data', (text: string) => {
        errors = (errors + text).slice(-ERRORS_KEPT);
      });
      child.on('error', reject);
      child.on('close', (code) => {
        signal.removeEventListener('abort', stop);
        resolve({ code, lines: output.split('\n'), errors });
      });
    });

  return {
    isThere: (): boolean => existsSync(program),
    /** The parsed record that the pass wrote. */
    async run(run: EngineRun): Promise<unknown> {
      const { signal, job } = run;
      const folder = await mkdtemp(join(tmpdir(), 'tessary-hearing-'));
      try {
        await writeFile(join(folder, 'job.json'), JSON.stringify(await job(folder)));
        signal.throwIfAborted();
        const ending = await start(run, folder);
        signal.throwIfAborted();
        return JSON.parse(await readFile(readEnding(ending), 'utf8'));
      } finally {
        await rm(folder, { recursive: true, force: true });
      }
    },
  };
}
