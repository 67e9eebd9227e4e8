import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import type { EngineEvent } from '../../../shared/records/engineEvent.ts';
import type { ApiBlock, ClipsAnalyzeJob, RenderJob } from '../../../shared/records/renderJob.ts';
import { launchApp, type TestApp } from '../app.ts';
import { startBackend } from '../backend.ts';
import { renderJobOf } from '../records/renderJobOf.ts';
import { startRelay } from '../relay.ts';

declare global {
  interface Window {
    runEvents: EngineEvent[];
    /** The stage at whose first event the page cancels a run. */
    cancelAt: string | undefined;
  }
}

export interface PaidRun {
  runId: string;
  api: ApiBlock;
  /** What the page has been told of this run. */
  events(): Promise<EngineEvent[]>;
  /** Settles when the run has entered the stage, or has ended. */
  reaches(stage: string): Promise<void>;
  /** The events that ended it: one "done", one "error", or none. */
  endings(): Promise<EngineEvent[]>;
  /** What the ledger holds for its job, and the job's state: "reserved, refunded: refunded". */
  ledger(): string;
}

const isEnding = (event: EngineEvent): boolean =>
  event.type === 'error' || (event.type === 'done' && event.timing?.pass !== 'analyze');

/** Runs in the page, and waits there for an event: asking again and again would take half a core from the run. */
async function eventsAfter(seen: number): Promise<EngineEvent[]> {
  if (window.runEvents.length <= seen)
    await new Promise<void>((resolve) => {
      const stop = window.lumvex.onProgress(() => {
        stop();
        resolve();
      });
    });
  return window.runEvents.slice(seen);
}

const allProcesses = () =>
  execFileSync('ps', ['-ww', '-eo', 'pid=,ppid=,args='], { encoding: 'utf8' })
    .split('\n')
    .filter((line) => line.trim() !== '' && !line.includes('<defunct>'))
    .map((line) => {
      const [pid, parent, ...command] = line.trim().split(/\s+/);
      return { pid: Number(pid), parent: Number(parent), command: command.join(' ') };
    });

/** The real app, engine and backend with a temporary folder of their own: whatever a run leaves behind shows. */
export async function openPaidRuns(env: Record<string, string> = {}) {
  // A short name: the browser keeps a socket below it.
  const folder = mkdtempSync(join(tmpdir(), 'runs-'));
  const [temporary, userData] = [join(folder, 'tmp'), join(folder, 'data')];
  const outputDir = join(userData, 'clips-projects');
  for (const path of [temporary, outputDir]) mkdirSync(path, { recursive: true });
  const backend = await startBackend();
  const relay = await startRelay(backend.origin);
  const tokens = new Database(join(backend.dataFolder, 'tokens.sqlite'), { readonly: true });

  const launch = async (): Promise<TestApp> => {
    const launched = await launchApp({ userData, env: { TMPDIR: temporary, ...env } });
    await launched.page.evaluate(() => {
      window.runEvents = [];
      window.lumvex.onProgress((event) => {
        window.runEvents.push(event);
        if (event.type === 'stage' && event.stage === window.cancelAt)
          window.lumvex.cancelRender(event.runId);
      });
    });
    return launched;
  };
  let app = await launch();
  let person = await backend.person();

  const reserve = async (mode: string): Promise<ApiBlock> => {
    const { jobId } = (await person.ask('/api/jobs/start', { mode, durationSec: 4 })).body;
    if (jobId) return { baseUrl: relay.origin, sessionToken: person.credential, jobId };
    person = await backend.person();
    return reserve(mode);
  };

  const runOf = (runId: string, api: ApiBlock): PaidRun => {
    const { page } = app;
    const events = () => page.evaluate((id) => window.runEvents.filter((one) => one.runId === id), runId);
    const column = (query: string) => tokens.prepare(query).pluck().all(api.jobId).join(', ');
    return {
      runId,
      api,
      events,
      endings: async () => (await events()).filter(isEnding),
      async reaches(stage) {
        const isThere = (one: EngineEvent) => isEnding(one) || (one.type === 'stage' && one.stage === stage);
        for (let seen = 0; ; ) {
          const fresh = await page.evaluate(eventsAfter, seen);
          if (fresh.some((one) => one.runId === runId && isThere(one))) return;
          seen += fresh.length;
        }
      },
      ledger: () =>
        `${column('SELECT reason FROM booking WHERE reference = ? ORDER BY id')}: ${column('SELECT state FROM job WHERE id = ?')}`,
    };
  };

  const ours = new Set<number>();
  /** Engines and what they started. Those seen once stay known when their parent is gone. */
  const engineProcesses = () => {
    const all = allProcesses();
    for (const { pid, parent, command } of all)
      if (parent === app.host.process.pid && command.includes('lumvex-engine')) ours.add(pid);
    for (const { pid, parent, command } of all)
      if (ours.has(parent) || command.includes(`${temporary}/lumvex-`)) ours.add(pid);
    return all.filter(({ pid }) => ours.has(pid));
  };

  return {
    app: () => app,
    folder,
    temporary,
    outputDir,
    engineProcesses,
    /** Exports to "video.mp4" unless the job says otherwise. */
    async export(change: Partial<RenderJob>, cancelAt?: string): Promise<PaidRun> {
      const api = await reserve('edit');
      const job = renderJobOf({ outputDir, outputPath: join(outputDir, 'video.mp4'), api, ...change });
      await app.page.evaluate((stage) => Object.assign(window, { cancelAt: stage }) && null, cancelAt);
      return runOf(await app.page.evaluate((wanted) => window.lumvex.startRender(wanted), job), api);
    },
    async findClips(change: Omit<ClipsAnalyzeJob, 'mode' | 'api'>, cancelAt?: string): Promise<PaidRun> {
      const job = { mode: 'clips' as const, api: await reserve('clips'), ...change };
      await app.page.evaluate((stage) => Object.assign(window, { cancelAt: stage }) && null, cancelAt);
      return runOf(await app.page.evaluate((wanted) => window.lumvex.clipsAnalyze(wanted), job), job.api);
    },
    /** Starts a run of any kind with a fresh reservation. */
    async start(mode: string, ask: (api: ApiBlock) => Promise<string>, cancelAt?: string): Promise<PaidRun> {
      const api = await reserve(mode);
      await app.page.evaluate((stage) => Object.assign(window, { cancelAt: stage }) && null, cancelAt);
      return runOf(await ask(api), api);
    },
    /** Working processes, output files, work folders of exports and job files of analyses. Waiting engines are none. */
    leftOvers: (): string[] => [
      ...engineProcesses()
        .map(({ command }) => command)
        .filter((command) => !command.includes('--warm')),
      ...readdirSync(outputDir),
      ...readdirSync(temporary)
        .filter((name) => name.startsWith('lumvex-'))
        .flatMap((name) =>
          name.startsWith('lumvex-clips-')
            ? readdirSync(join(temporary, name)).filter((file) => file === 'job.json')
            : name,
        ),
    ],
    async whileBackendIsDown(work: () => Promise<void>) {
      relay.behave('down');
      try {
        await work();
      } finally {
        relay.behave('pass');
      }
    },
    async launchAgain() {
      await app.close();
      app = await launch();
    },
    async [Symbol.asyncDispose]() {
      await app.close();
      tokens.close();
      await relay[Symbol.asyncDispose]();
      await backend.remove();
      rmSync(folder, { recursive: true, force: true });
    },
  };
}

export type PaidRuns = Awaited<ReturnType<typeof openPaidRuns>>;
