import type { ChildProcess } from 'node:child_process';
import { EventEmitter } from 'node:events';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { EnginePool } from './enginePool.ts';
import { createPassRunner, type PassResult } from './runPass.ts';
import { createRuns } from './runs.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const STALL_SEC = 60;

/** A pass whose engine does what the test says, and ends on no signal by itself. */
function startPass(stallMs?: number) {
  const [stdout, stderr] = [new EventEmitter(), new EventEmitter()];
  const signals: string[] = [];
  const kill = (signal = 'SIGTERM') => signals.push(signal);
  const child = Object.assign(new EventEmitter(), { stdout, stderr, kill }) as unknown as ChildProcess;
  const pool = {
    command: { args: [] },
    acquireEngine: () => ({ child, warm: false }),
  } as unknown as EnginePool;
  const runs = createRuns();
  const seen = { signals, events: [] as unknown[], settled: 0, result: null as PassResult | null };
  runs.onErrorPassClosed(() => seen.settled++);
  const log = { info() {}, warn() {}, error() {}, debug() {} };
  const request = {
    pass: 'render',
    jobPath: 'j',
    workdir: 'w',
    runId: 'run-1',
    log,
    ...(stallMs && { stallMs }),
  };
  createPassRunner({ pool, runs })({ ...request, onEvent: (event) => seen.events.push(event) }).then(
    (result) => {
      seen.result = result;
    },
  );
  const steps = {
    heartbeat: () => stdout.emit('data', Buffer.from(' {"type":"alive"} \n')),
    noise: () => stderr.emit('data', Buffer.from('still here\n')),
    error: () => stdout.emit('data', Buffer.from('{"type":"error","message":"no"}\n')),
    cancel: () => runs.cancelRender('run-1'),
    exit: () => child.emit('close', 1, null),
  };
  return { seen, steps, stdout };
}

/** A number is so many seconds of waiting. */
type Step = number | keyof ReturnType<typeof startPass>['steps'];

it.each<[string, Step[], string[], Partial<PassResult> | null, number]>([
  ['heartbeats keep it alive', [59, 'heartbeat', 59, 'heartbeat', 59], [], null, 0],
  ['standard error does not', [59, 'noise', 1, 'exit'], ['SIGKILL'], { stalled: true, abandoned: false }, 0],
  ['it may go on for a while after an error', ['error', 179, 'exit'], [], { stalled: false }, 1],
  [
    'but not for ever',
    ['error', 179, 'heartbeat', 1, 30],
    ['SIGKILL'],
    { stalled: true, abandoned: true },
    1,
  ],
  ['a cancel that is heeded needs no force', ['cancel', 4, 'exit', 99], ['SIGTERM'], { code: 1 }, 0],
  ['one that is not does', ['cancel', 3, 'cancel', 2, 30], ['SIGTERM', 'SIGKILL'], { abandoned: true }, 0],
  ['a cancel adds no second kill to a stall', [60, 'cancel', 29], ['SIGKILL', 'SIGTERM'], null, 0],
])('a watched pass: %s', async (_, story, signals, result, settled) => {
  const { seen, steps } = startPass(STALL_SEC * 1000);
  for (const step of story) {
    if (typeof step === 'string') steps[step]();
    await vi.advanceTimersByTimeAsync(typeof step === 'number' ? step * 1000 : 0);
  }
  expect(seen).toMatchObject({ signals, result, settled });
});

it('a pass that nobody watches may be silent, and a cancel ends it all the same', async () => {
  const { seen, steps } = startPass();
  await vi.advanceTimersByTimeAsync(3_600_000);
  steps.cancel();
  await vi.advanceTimersByTimeAsync(40_000);
  expect(seen).toMatchObject({ signals: ['SIGTERM', 'SIGKILL'], result: { abandoned: true } });
});

it('reads lines in whatever pieces they come, also through the middle of a character', () => {
  const { seen, stdout } = startPass();
  for (const byte of Buffer.from('{"type":"done","outputs":["/Grüße 🎬.mp4"]}\n{"type":"done"}'))
    stdout.emit('data', Buffer.from([byte]));
  expect(seen.events).toEqual([{ type: 'done', runId: 'run-1', outputs: ['/Grüße 🎬.mp4'] }]);
});
