/*
 * Runs createJobEndings on a real temporary file, with fake timers and a fake backend. Each
 * startHost call stands for a restart over the same file, and answerWith sets the backend's answer
 * and lets a minute pass for retries. The tests then check which endings arrived, under which
 * credential, and what the file still holds.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createJobEndings } from './jobEndings.ts';

const baseUrl = 'http://localhost:3000';
const apiOf = (jobId: string) => ({ baseUrl, jobId, sessionToken: 'of-the-run' });

let file: string;
let status: number | 'down';
let arrived: string[];
let revoked: string[];

beforeEach(() => {
  vi.useFakeTimers();
  file = join(mkdtempSync(join(tmpdir(), 'tessary-endings-')), 'endings.json');
  [status, arrived, revoked] = ['down', [], []];
  // A revoked credential gets 401 whatever the status is set to, and only a 200 is recorded, as
  // job id, outcome and credential.
  vi.stubGlobal('fetch', async (url: string, init: { body: string; headers: Record<string, string> }) => {
    if (status === 'down') throw new Error('refused');
    if (revoked.includes(init.headers.authorization!)) return { ok: false, status: 401 };
    if (status === 200)
      arrived.push(`${url.split('/').at(-2)} ${JSON.parse(init.body).outcome} ${init.headers.authorization}`);
    return { ok: status === 200, status };
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  rmSync(join(file, '..'), { recursive: true });
});

function startHost() {
  // Drops the retries of the host before, as the end of its process would; only the file carries
  // over.
  vi.clearAllTimers();
  const onLateDelivery = vi.fn();
  const endings = createJobEndings({
    file,
    isAllowedApiUrl: (url) => url === baseUrl,
    sessionCredential: async () => 'signed-in',
    onLateDelivery,
  });
  endings.sendLeftOver();
  return { ...endings, onLateDelivery };
}

/**
 * Waits between tries grow from 2 seconds to at most 30, so a minute holds at least one retry.
 */
const answerWith = async (answer: typeof status) => {
  status = answer;
  await vi.advanceTimersByTimeAsync(60_000);
};

// The second ending of "a" is ignored, and "c" is dropped for its address. The last 200 shows that
// nothing is sent twice.
test('the first ending of each job arrives once when the backend is back', async () => {
  const host = startHost();
  host.charge(apiOf('a'));
  host.handBack(apiOf('a'), 'cancelled');
  host.handBack(apiOf('b'), 'cancelled');
  host.handBack({ ...apiOf('c'), baseUrl: 'https://elsewhere' }, 'refused');
  for (const answer of ['down', 503, 200, 200] as const) await answerWith(answer);
  expect(arrived).toEqual(['a done Bearer of-the-run', 'b failed Bearer of-the-run']);
  expect(host.onLateDelivery).toHaveBeenCalledTimes(2);
  expect(readFileSync(file, 'utf8')).toBe('[]');
});

// The 404 plays the answer to a wrong account: without the run's own credential a refusal keeps
// the ending for another try.
test('an ending outlives a restart without its credential, and waits for its own account', async () => {
  startHost().handBack(apiOf('a'), 'cancelled');
  await answerWith('down');
  expect(readFileSync(file, 'utf8')).not.toContain('of-the-run');
  startHost();
  for (const answer of [404, 200] as const) await answerWith(answer);
  startHost();
  await answerWith(200);
  expect(arrived).toEqual(['a failed Bearer signed-in']);
});

// Both jobs are written down as lost when they begin; charge replaces that entry for "done", so
// just "lost" is left for the next start.
test('a job that ran when the power went is handed back at the next start, and no other', async () => {
  status = 200;
  const before = startHost();
  for (const jobId of ['done', 'lost']) before.begin(apiOf(jobId));
  before.charge(apiOf('done'));
  await answerWith(200);
  startHost();
  await answerWith(200);
  startHost();
  await answerWith(200);
  expect(arrived).toEqual(['done done Bearer of-the-run', 'lost failed Bearer signed-in']);
});

// The second start's own attempt gets 401. handBack may replace the entry because it was only
// assumed, and the older retry stops once it finds its entry gone.
test('what a dead run left on the disk ends it also while nobody is signed in', async () => {
  [status, revoked] = [200, ['Bearer signed-in']];
  startHost().begin(apiOf('a'));
  startHost().handBack(apiOf('a'), 'lost');
  await answerWith(200);
  expect(arrived).toEqual(['a failed Bearer of-the-run']);
  expect(readFileSync(file, 'utf8')).toBe('[]');
});

// Each try begins with the run's credential and falls back to the signed-in one on 401; while both
// are refused, the ending stays.
test('an ending whose session was revoked waits until its account has signed in again', async () => {
  [status, revoked] = [200, ['Bearer of-the-run', 'Bearer signed-in']];
  startHost().charge(apiOf('a'));
  await answerWith(200);
  revoked = ['Bearer of-the-run'];
  await answerWith(200);
  expect(arrived).toEqual(['a done Bearer signed-in']);
  expect(readFileSync(file, 'utf8')).toBe('[]');
});

test('after a restart the host still knows which untold jobs finished, so that the page does not hand them back', async () => {
  const before = startHost();
  before.charge(apiOf('a'));
  before.handBack(apiOf('b'), 'cancelled');
  await answerWith('down');
  const host = startHost();
  await answerWith(200);
  // The answer for "a" stays true after its delivery, since the set is filled from the file at the
  // start and not emptied.
  expect(['a', 'b', 'c'].map(host.finishedEarlier)).toEqual([true, false, false]);
});
