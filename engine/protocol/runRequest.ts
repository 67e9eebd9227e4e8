import { mkdir } from 'node:fs/promises';
import { availableParallelism } from 'node:os';
import { dirname } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { ApiBlock } from '../../shared/records/renderJob.ts';
import { findPass } from '../passes/findPass.ts';
import { readJobFile } from './jobFile.ts';
import { createLineWriter } from './lineWriter.ts';
import { PassError, type ThreadBudget } from './pass.ts';
import type { PassRequest } from './passRequest.ts';
import { createPassTimer } from './passTimer.ts';
import { settleJob } from './settleJob.ts';
import { tellError } from './tellError.ts';

const HEARTBEAT_MS = 10_000;

/** The host's cancel ends our children first: their failure comes a moment before the signal that explains it. */
const CANCEL_ARRIVES_MS = 250;

const arrives = (signal: AbortSignal, ms: number): Promise<void> =>
  new Promise((resolve) => {
    if (signal.aborted) return resolve();
    const timer = setTimeout(resolve, ms);
    signal.addEventListener('abort', () => {
      clearTimeout(timer);
      resolve();
    });
  });

interface Surroundings {
  env: NodeJS.ProcessEnv;
  /** Aborted when the host cancels the run or is gone. */
  signal: AbortSignal;
  write(line: string): void;
  log(line: string): void;
}

type Ending = 'done' | 'failed' | 'cancelled';

const atLeastOne = (value: string | undefined, otherwise: number): number =>
  Math.max(1, Math.floor(Number(value)) || otherwise);

const threadBudget = (env: NodeJS.ProcessEnv): ThreadBudget => {
  const cores = availableParallelism();
  return {
    threads: atLeastOne(env.LUMVEX_THREADS, cores),
    encoders: atLeastOne(env.LUMVEX_SW_ENCODERS, Math.floor(cores / 3)),
  };
};

/** Runs one pass from its request to its one "done" or "error" line, and ends the backend job that pays for it. */
export async function runRequest(request: PassRequest, around: Surroundings): Promise<Ending> {
  const { env, signal, log } = around;
  const timer = createPassTimer(request.pass);
  const lines = createLineWriter(around.write, timer);
  const heartbeat = setInterval(() => lines.alive(), HEARTBEAT_MS);
  let stage = 'probe';
  let api: ApiBlock | null = null;
  try {
    const file = await readJobFile(request.jobPath, request.sessionToken);
    api = file.api;
    const { load, endsJob } = findPass(request.pass, file.job.mode);
    await mkdir(request.workFolder, { recursive: true });
    const run = await load();
    signal.throwIfAborted();
    const result = await run({
      job: file.job,
      workFolder: request.workFolder,
      cacheFolder: env.LUMVEX_RESTYLE_CACHE || null,
      engineHome: env.LUMVEX_ENGINE_HOME || dirname(dirname(fileURLToPath(import.meta.url))),
      signal,
      emit: {
        ...lines,
        stage: (name, pct, message) => {
          stage = name;
          lines.stage(name, pct, message);
        },
      },
      budget: threadBudget(env),
      timer,
      log,
    });
    // A video that stands at its destination is made and is paid for, however close a cancel came.
    if (request.pass !== 'composite') signal.throwIfAborted();
    // Before "done": a user who quits at once would else get the tokens of a finished video back.
    if (endsJob) await settleJob(api, { outcome: 'done' }, log);
    lines.done(result, timer);
    return 'done';
  } catch (error) {
    await arrives(signal, CANCEL_ARRIVES_MS);
    if (signal.aborted) {
      await settleJob(api, { outcome: 'failed', stage: 'cancelled' }, log);
      return 'cancelled';
    }
    const failedStage = error instanceof PassError ? error.stage : stage;
    log(error instanceof Error ? (error.stack ?? error.message) : String(error));
    if (error instanceof Error && error.cause) log(`caused by: ${error.cause}`);
    lines.error(failedStage, tellError(error));
    await settleJob(api, { outcome: 'failed', stage: failedStage }, log);
    return 'failed';
  } finally {
    clearInterval(heartbeat);
  }
}
