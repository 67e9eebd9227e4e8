import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { EngineEvent } from '../../shared/records/engineEvent.ts';
import type { OverlayManifest } from '../../shared/records/overlays.ts';
import type { RenderJob } from '../../shared/records/renderJob.ts';
import { canMountDrive, mountDrive } from '../../tests/drivers/stoppableDrive.ts';
import type { Asker } from '../requests/hostBridge.ts';
import { runRequests } from '../requests/runRequests.ts';
import type { HostServices } from '../requests/services.ts';
import { startClipsAnalyze } from './clipsAnalysis.ts';
import { createEnginePool, type EnginePool } from './enginePool.ts';
import { type RenderServices, startRender } from './render.ts';
import { createPassRunner } from './runPass.ts';
import { createRuns } from './runs.ts';
import { keepSearchResult, searchResultOf } from './searchResults.ts';
import { clipsWorkdirFor, createLaunchSweep } from './workFolders.ts';

/**
 * An engine whose behaviour each test writes in the job: what it says in each pass and how it ends. It waits for ever for
 * what a manifest lists.
 */
const ENGINE = `
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
const value = (name) => process.argv[process.argv.indexOf(name) + 1];
const serve = ({ job, pass, workdir }) => {
  const { script, ...rest } = JSON.parse(readFileSync(job, 'utf8'));
  const { lines = [], stderr = '', code = 0, stay = false } = script[pass] ?? {};
  writeFileSync(join(workdir, 'overlays.request.json'), JSON.stringify({ outputs: [], rest }));
  const manifest = join(workdir, 'overlays.manifest.json');
  const waits = existsSync(manifest) && JSON.parse(readFileSync(manifest, 'utf8')).outputs.length > 0;
  process.stderr.write(stderr);
  if (!waits) process.stdout.write(lines.map((line) => JSON.stringify(line) + '\\n').join(''));
  if (!stay && !waits) process.stdout.write('', () => process.exit(code));
  else setInterval(() => {}, 1000);
};
if (process.argv.includes('--warm')) createInterface({ input: process.stdin }).once('line', (line) => serve(JSON.parse(line)));
else serve({ job: value('--job'), pass: value('--pass'), workdir: value('--workdir') });
`;

interface Script {
  lines?: object[];
  stderr?: string;
  code?: number;
  stay?: boolean;
}

const silent = { info() {}, warn() {}, error() {}, debug() {} };
const done = { type: 'done', outputs: ['/out/a.mp4'] };
const lost = { type: 'error', stage: 'audio', message: 'no sound' };

let folder: string;
let pool: EnginePool;
let services: RenderServices;
let overlaysDrawn: number;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'tessary-runner-'));
  vi.stubEnv('TMPDIR', folder);
  writeFileSync(join(folder, 'engine.mjs'), ENGINE);
  use({ LUMVEX_NO_WARM: '1' });
});

afterEach(() => {
  services.runs.cancelAllRuns();
  pool.killStandbyEngine();
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true, force: true });
});

function use(env: Record<string, string>): void {
  pool = createEnginePool({
    resourcesPath: folder,
    userData: folder,
    // At its usual low priority the engine would wait for every other test.
    env: { ...process.env, LUMVEX_PERF_MODE: 'max', ...env },
    command: { cmd: process.execPath, args: [join(folder, 'engine.mjs')], home: folder },
  });
  const runs = createRuns();
  overlaysDrawn = 0;
  services = {
    runs,
    runPass: createPassRunner({ pool, runs }),
    begin: vi.fn(),
    handBack: vi.fn(),
    charge: vi.fn(),
    sweepEngineWorkdirsOnce: async () => 0,
    keepSearchResult: (...result) => keepSearchResult(join(folder, 'user'), ...result),
    prepareOverlays: () => {},
    renderOverlays: async () => {
      overlaysDrawn++;
      return { outputs: [] };
    },
  };
}

const jobWith = (script: Record<string, Script>, more: object = {}): RenderJob =>
  ({
    input: join(folder, 'in.mp4'),
    outputDir: folder,
    outputPath: join(folder, 'out.mp4'),
    api: { baseUrl: 'http://b', sessionToken: 's', jobId: 'j' },
    mode: 'edit',
    script,
    ...more,
  }) as unknown as RenderJob;

const workFolders = (): string[] => readdirSync(folder).filter((name) => name.startsWith('lumvex-'));

const cases: [string, Record<string, Script>, (EngineEvent | object)[], number][] = [
  [
    'a whole render ends with the engine’s own word',
    { composite: { lines: [done] } },
    [{ stage: 'overlay-render' }, done],
    1,
  ],
  [
    'a reported error comes once, with its code',
    { analyze: { lines: [lost], code: 1 } },
    [{ message: 'no sound (LMX-ENGINE-3003)' }],
    0,
  ],
  [
    'a silent crash is told with the engine’s last words',
    { analyze: { stderr: 'ValueError: odd', code: 3 } },
    [{ stage: 'analyze', message: 'ValueError: odd (LMX-ENGINE-3003)' }],
    0,
  ],
  [
    'a second pass that ends without a word is a failure',
    { composite: { code: 0 } },
    [
      { stage: 'overlay-render' },
      { stage: 'composite', message: 'engine exited with code 0 (LMX-ENGINE-3002)' },
    ],
    1,
  ],
];

it.each(cases)('%s', async (_name, script, expected, drawn) => {
  const events: EngineEvent[] = [];
  await startRender(services, {
    job: jobWith(script),
    runId: 'run-1',
    send: (event) => events.push(event),
    log: silent,
  });
  expect(events).toMatchObject(expected);
  expect(events).toHaveLength(expected.length);
  expect(overlaysDrawn).toBe(drawn);
  expect(services.runs.liveRuns.size + services.runs.running.size).toBe(0);
  expect(workFolders()).toEqual([]);
  expect(services.handBack).toHaveBeenCalledTimes(expected.includes(done) ? 0 : 1);
});

const planned = { outputs: [{}] } as unknown as OverlayManifest;
const drawings: [string, Script, RenderServices['renderOverlays'], object][] = [
  [
    'a drawing that fails stops the engine that waits for its pictures',
    {},
    async (_request, _workdir, { onPlanned }) => {
      await onPlanned(planned);
      throw new Error('no browser');
    },
    { stage: 'overlay-render', message: 'no browser (LMX-ENGINE-3003)' },
  ],
  [
    'an engine that fails meanwhile stops the drawing, and says why',
    { lines: [lost], code: 1 },
    async (_request, _workdir, { onPlanned, isOver }) => {
      await onPlanned({ outputs: [] });
      while (!isOver()) await wait(5);
      throw new Error('stopped');
    },
    { message: 'no sound (LMX-ENGINE-3003)' },
  ],
  [
    'captions that are drawn anew in another size get another engine',
    { lines: [done] },
    async (_request, _workdir, { onPlanned, onAbandoned }) => {
      await onPlanned(planned);
      await onAbandoned();
      return { outputs: [] };
    },
    done,
  ],
];

it.each(drawings)('%s', async (_name, composite, renderOverlays, end) => {
  writeFileSync(join(folder, 'out.part.mp4'), 'half');
  const events: EngineEvent[] = [];
  const send = (event: EngineEvent) => events.push(event);
  const job = jobWith({ composite });
  await startRender({ ...services, renderOverlays }, { job, runId: 'run-1', send, log: silent });
  expect(events).toMatchObject([{ stage: 'overlay-render' }, end]);
  expect(services.runs.running.size).toBe(0);
  expect(services.handBack).toHaveBeenCalledTimes(end === done ? 0 : 1);
  await expect.poll(() => existsSync(join(folder, 'out.part.mp4'))).toBe(false);
});

it('says nothing after a cancel, not even the engine’s error, and leaves neither engine nor half a video', async () => {
  writeFileSync(join(folder, 'out.part.mp4'), 'half');
  const events: EngineEvent[] = [];
  const job = jobWith({
    analyze: { lines: [{ type: 'stage', stage: 'audio', pct: 0.1 }, lost], stay: true },
  });
  const ended = startRender(services, {
    job,
    runId: 'run-1',
    log: silent,
    send: (event) => {
      events.push(event);
      services.runs.cancelRender('run-1');
    },
  });
  expect(services.runs.heldReservations()).toEqual([job.api]);
  await ended;
  expect(events).toHaveLength(1);
  await expect.poll(() => existsSync(join(folder, 'out.part.mp4'))).toBe(false);
  expect(services.runs.heldReservations()).toEqual([]);
});

it.runIf(canMountDrive)('a cancelled export to a drive that fell silent does not stop the host', async () => {
  const files = join(folder, 'files');
  mkdirSync(files);
  using drive = await mountDrive(files);
  let composing = false;
  const stage = { type: 'stage', stage: 'compose', pct: 0.5 };
  void startRender(services, {
    job: jobWith({ composite: { lines: [stage], stay: true } }, { outputPath: join(drive.path, 'out.mp4') }),
    runId: 'run-1',
    log: silent,
    send(event) {
      composing ||= event.type === 'stage' && event.stage === 'compose';
    },
  });
  await expect.poll(() => composing).toBe(true);
  const stoppedAt = performance.now();
  drive.stopFor(10);
  services.runs.cancelRender('run-1');
  await wait(1000);
  expect(performance.now() - stoppedAt).toBeLessThan(9000);
});

it.each(['an export', 'a search'])(
  '%s whose tokens a reloaded page has handed back never starts',
  async (kind) => {
    const { runs } = services;
    const jobEndings = { finishedEarlier: () => false };
    const { runEnding } = runRequests({ runs, jobEndings } as unknown as HostServices);
    expect(await runEnding({} as Asker, 'j')).toBeNull();
    const run = { runId: 'run-1', log: silent, send: () => expect.unreachable() };
    await (kind === 'an export'
      ? startRender(services, { ...run, job: jobWith({}) })
      : startClipsAnalyze(services, { ...run, job: { ...jobWith({}), mode: 'clips', words: [] } }));
    expect(services.handBack).toHaveBeenCalledExactlyOnceWith(expect.anything(), 'cancelled');
  },
);

it('reports an engine that can’t be started', async () => {
  pool.command.cmd = join(folder, 'missing');
  const events: EngineEvent[] = [];
  await startRender(services, {
    job: jobWith({}),
    runId: 'run-1',
    send: (event) => events.push(event),
    log: silent,
  });
  expect(events).toMatchObject([
    { stage: 'spawn', message: expect.stringMatching(/ENOENT.*\(LMX-ENGINE-3001\)$/) },
  ]);
});

it('serves a pass on a standby', async () => {
  use({ LUMVEX_NO_WARM: '' });
  pool.prewarmEngine();
  const events: EngineEvent[] = [];
  const starts: string[] = [];
  const log = { ...silent, info: (message: string) => starts.push(message) };
  const job = jobWith({ composite: { lines: [done] } });
  await startRender(services, { job, runId: 'run-1', send: (event) => events.push(event), log });
  expect(events.at(-1)).toMatchObject(done);
  expect(starts).toContain('engine pass start (warm)');
});

it('stops an engine that falls silent, and tells its caller', async () => {
  const workdir = join(folder, 'work');
  mkdirSync(workdir, { mode: 0o700 });
  const jobPath = join(folder, 'job.json');
  writeFileSync(jobPath, JSON.stringify({ script: { render: { stay: true } } }));
  const result = await services.runPass({
    pass: 'render',
    jobPath,
    workdir,
    runId: 'run-1',
    onEvent() {},
    log: silent,
    stallMs: 50,
  });
  expect(result).toMatchObject({ stalled: true, abandoned: false, signal: 'SIGKILL' });
});

it('keeps the analysis of a recording in one folder, safe from the sweep, and its result beyond that', async () => {
  const input = join(folder, 'talk.mp4');
  writeFileSync(input, 'talk');
  const workdir = clipsWorkdirFor(input);
  mkdirSync(workdir, { mode: 0o700 });
  utimesSync(workdir, 0, 0);
  services.sweepEngineWorkdirsOnce = createLaunchSweep(folder);
  const events: EngineEvent[] = [];
  const result = join(workdir, 'found.json');
  writeFileSync(result, 'clips');
  const words = [{ text: 'hello', start: 0, end: 1 }];
  const job = {
    ...jobWith({ all: { lines: [{ ...done, outputs: [result] }] } }),
    mode: 'clips' as const,
    input,
    words,
  };
  await startClipsAnalyze(services, {
    job,
    runId: 'run-2',
    send: (event) => events.push(event),
    log: silent,
  });
  expect(events).toMatchObject([{ type: 'done', outputs: [result] }]);
  expect(services.charge).toHaveBeenCalledOnce();
  expect(await services.sweepEngineWorkdirsOnce(silent)).toBe(0);
  expect(readdirSync(workdir).sort()).toEqual(['.host', 'found.json', 'overlays.request.json']);
  rmSync(workdir, { recursive: true });
  const [kept, another] = await Promise.all(['j', 'k'].map((id) => searchResultOf(join(folder, 'user'), id)));
  expect([readFileSync(kept!, 'utf8'), another]).toEqual(['clips', null]);
  // As where the disk has no room: the result is not gone.
  vi.stubEnv('TMPDIR', join(folder, 'missing'));
  await expect(searchResultOf(join(folder, 'user'), 'j')).rejects.toThrow();
  vi.unstubAllEnvs();
});

it.each<[string, string, () => void]>([
  [
    'the result of which the disk has no room for',
    'failed',
    () => {
      throw new Error('ENOSPC');
    },
  ],
  ['that is cancelled just as it is done', 'cancelled', () => services.runs.cancelRender('run-1')],
])('a search %s gives its tokens back', async (_, stage, keepSearchResult) => {
  services.keepSearchResult = keepSearchResult;
  const job = { ...jobWith({ all: { lines: [done] } }), mode: 'clips' as const, words: [] };
  await startClipsAnalyze(services, { job, runId: 'run-1', send() {}, log: silent });
  expect(services.charge).not.toHaveBeenCalled();
  expect(services.handBack).toHaveBeenCalledExactlyOnceWith(job.api, stage);
});
