import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { ClipsAnalysis } from '../shared/records/renderJob.ts';
import { startBackend, type TestBackend } from '../tests/drivers/backend.ts';
import { engineProgram, startEngine } from '../tests/drivers/engineProgram.ts';
import { wordErrorRate } from '../tests/drivers/wordErrorRate.ts';
import { type Footage, spokenFootage } from '../tests/fixtures/spokenFootage.ts';

const TALK = [
  'What was the biggest mistake you ever made?',
  'I hired forty people in three months.',
  'By the end of the year, we had lost two million dollars.',
  'Nobody knew what to do on Monday morning.',
];

const small = { width: 320, height: 180, frameRate: 10 };
const folder = mkdtempSync(join(tmpdir(), 'lumvex-clips-test-'));
let backend: TestBackend;
let talk: Footage;
beforeAll(async () => {
  [backend, talk] = await Promise.all([startBackend(), spokenFootage({ ...small, sentences: TALK })]);
});
afterAll(async () => {
  await backend.remove();
  rmSync(folder, { recursive: true });
  rmSync(dirname(await engineProgram()), { recursive: true });
});

let jobs = 0;
function writeJob(job: Record<string, unknown>): { path: string; workFolder: string } {
  const workFolder = join(folder, `work-${++jobs}`);
  const path = join(folder, `job-${jobs}.json`);
  writeFileSync(path, JSON.stringify({ mode: 'clips', input: talk.path, ...job }));
  return { path, workFolder };
}

/** A person with a reserved job, and what the job is worth to them now. */
async function payingPerson() {
  const { ask, credential } = await backend.person();
  const before = (await ask('/api/me')).body.balance;
  const { jobId } = (await ask('/api/jobs/start', { mode: 'clips', durationSec: 60 })).body;
  return {
    api: { baseUrl: backend.origin, sessionToken: credential, jobId },
    paid: async () => before - (await ask('/api/me')).body.balance,
    /** What failing the job gives back: nothing once it is settled. */
    refund: async () => (await ask(`/api/jobs/${jobId}/fail`, { stage: 'cancelled' })).body.refunded,
  };
}

const cold = ({ path, workFolder }: { path: string; workFolder: string }, env = {}) =>
  startEngine(['--job', path, '--pass', 'all', '--workdir', workFolder], env);

test('cold: hears a talk, finds its moment, streams both and leaves the charge to the host, which keeps the result', async () => {
  const person = await payingPerson();
  const job = writeJob({ api: { ...person.api, sessionToken: '' } });
  const run = await cold(job, { LUMVEX_SESSION_TOKEN: person.api.sessionToken });
  expect(await run.ended).toEqual({ code: 0, signal: null });
  const { outputs, timing } = run.lines.at(-1)!;
  expect(run.lines.filter(({ type }) => type === 'done' || type === 'error')).toHaveLength(1);
  expect(timing).toMatchObject({ pass: 'all', ffmpeg: { calls: expect.any(Number) } });
  expect(run.lines.some(({ type, highlights }) => type === 'partial' && highlights.length > 0)).toBe(true);

  const { words, highlights } = JSON.parse(readFileSync(outputs[0], 'utf8')) as ClipsAnalysis;
  expect(wordErrorRate(TALK.join(' '), words.map(({ text }) => text).join(' '))).toBeLessThan(0.15);
  const times = words.flatMap(({ start, end }) => [start, end]);
  expect(times).toEqual(times.toSorted((a, b) => a - b));
  const year = words.find(({ text }) => text.startsWith('year'))!;
  expect(year.start).toBeGreaterThan(talk.speech[2]!.start);
  expect(year.end).toBeLessThan(talk.speech[2]!.end);
  expect(highlights).toEqual([
    expect.objectContaining({ title: TALK[0], score: expect.any(Number), reason: expect.any(String) }),
  ]);

  expect(await person.refund()).toBeGreaterThan(0);
  expect(run.stderr() + JSON.stringify(run.lines)).not.toContain(person.api.sessionToken);
});

test('warm: waits for its request, takes the credential from it, and tells what went wrong once', async () => {
  const person = await payingPerson();
  const mute = await spokenFootage({ ...small, sound: false, seconds: 1 });
  const { path, workFolder } = writeJob({ api: { ...person.api, sessionToken: '' }, input: mute.path });
  const run = await startEngine(['--warm']);
  const request = { job: path, pass: 'all', workdir: workFolder, sessionToken: person.api.sessionToken };
  run.child.stdin!.write(`${JSON.stringify(request)}\n`);
  expect(await run.ended).toEqual({ code: 1, signal: null });
  expect(run.lines.filter(({ type }) => type !== 'stage')).toEqual([
    { type: 'error', stage: 'audio', message: expect.stringMatching(/no sound/), t: expect.any(Number) },
  ]);
  expect(await person.paid()).toBe(0);
});

/** Ended processes that nobody has collected yet don't count. */
const processes = () =>
  execFileSync('ps', ['-eo', 'pid=,ppid=,stat=,args='], { encoding: 'utf8' })
    .split('\n')
    .map((line) => line.trim().split(/ +/))
    .filter(([, , state]) => state && !state.startsWith('Z'))
    .map(([pid, parent, , ...args]) => ({ pid, parent: Number(parent), command: args.join(' ') }));

test.each([
  ['a cancel', (run: Awaited<ReturnType<typeof cold>>) => run.child.kill('SIGTERM')],
  ['the end of the host', (run: Awaited<ReturnType<typeof cold>>) => run.child.stdin!.end()],
  ['a hard kill', (run: Awaited<ReturnType<typeof cold>>) => run.child.kill('SIGKILL')],
])('%s while it listens leaves no process behind', async (_, stop) => {
  const job = writeJob({ api: null });
  const run = await cold(job);
  let children: ReturnType<typeof processes> = [];
  while (!children.some(({ command }) => command.includes('speechWorker'))) {
    await wait(20);
    children = processes().filter(({ parent }) => parent === run.child.pid);
  }
  stop(run);
  await run.ended;
  const isLeft = ({ pid, command }: (typeof children)[number]) =>
    command.includes(job.workFolder) || children.some((child) => child.pid === pid);
  while (processes().some(isLeft)) await wait(20);
  expect(run.lines.filter(({ type }) => type === 'done' || type === 'error')).toEqual([]);
});

test('a standby ends with its host', async () => {
  const run = await startEngine(['--warm']);
  run.child.stdin!.end();
  expect((await run.ended).signal).toBeNull();
});
