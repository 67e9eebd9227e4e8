/*
 * Tests over HTTP that tokens and jobs stay consistent under concurrent starts, repeated endings,
 * chosen ids, strangers and a restart. The tests share one backend but each asks for its own
 * person, so that balances don't mix. The restart test brings its own backend, because it has to
 * close it. Where answers alone don't prove enough, the bookings are read straight from the
 * database file.
 */
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type JobOutcome, settleRequest } from '../../shared/job/settle.ts';
import { startBackend, type TestBackend } from '../../tests/drivers/backend.ts';
import { WELCOME_TOKENS } from '../accounts/standing.ts';
import { openStore } from '../data/openStore.ts';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startBackend();
});
afterAll(() => backend.remove());

/**
 * Costs 6 tokens: an edit takes 3 + 2 + 1 per minute, and this is exactly one minute.
 */
const minute = { mode: 'edit', voiceover: false, durationSec: 60 };

/** Ends a job as the engine does. */
async function settle(credential: string, jobId: string, outcome: JobOutcome) {
  // The shared builder makes the request, so a change to what engines send is tested here too.
  const { url, ...request } = settleRequest(
    { baseUrl: backend.origin, sessionToken: credential, jobId },
    outcome,
  )!;
  const answer = await fetch(url, request);
  return { status: answer.status, body: await answer.json() };
}

test('200 starts and as many fails at once: the balance never goes below nothing and ends where it began', async () => {
  const { ask, id } = await backend.person();
  const { totalTokens } = (await ask('/api/jobs/estimate', minute)).body;
  const starts = await Promise.all(Array.from({ length: 200 }, () => ask('/api/jobs/start', minute)));
  const jobs = starts.filter(({ status }) => status === 200).map(({ body }) => body.jobId);
  // Starts succeed as long as the balance covers the price. At 6 tokens each, a balance of 100
  // would allow 16 jobs and leave 4.
  expect(jobs).toHaveLength(Math.floor(WELCOME_TOKENS / totalTokens));
  // The others must be refused for lack of tokens, not fail in some other way.
  expect(starts.filter(({ status }) => status === 402)).toHaveLength(200 - jobs.length);
  const { balance } = (await ask('/api/me')).body;
  expect(balance).toBe(WELCOME_TOKENS - jobs.length * totalTokens);

  // Each job is failed four times, while new ones race for what comes back.
  const rounds = await Promise.all(
    Array.from({ length: 200 }, (_, i) =>
      Promise.all([
        ask(`/api/jobs/${jobs[i % jobs.length]}/fail`, { stage: 'probe' }),
        ask('/api/jobs/start', minute),
      ]),
    ),
  );
  // A set of one value means that all 200 answers named the full amount, whether the call ended
  // the job or came after its end.
  expect(new Set(rounds.map(([fail]) => fail.body.refunded))).toEqual(new Set([totalTokens]));
  // A refused start has no `jobId`; the empty array makes `flatMap` drop it.
  const later = rounds.flatMap(([, start]) => start.body.jobId ?? []);
  expect((await ask('/api/me')).body.balance).toBe(WELCOME_TOKENS - later.length * totalTokens);
  // Ends the jobs that won the race as well, so that the whole welcome amount should be back.
  await Promise.all(later.map((jobId) => ask(`/api/jobs/${jobId}/fail`, {})));

  const store = openStore(join(backend.dataFolder, 'tokens.sqlite'));
  // Adds up the bookings in the order they were made, which gives the balance after each one
  // without relying on the stored `balance` column.
  const sums = store
    .prepare<[string], number>('SELECT SUM(tokens) OVER (ORDER BY id) FROM booking WHERE account = ?')
    .pluck()
    .all(id);
  store.close();
  // One welcome booking, then one reservation and one refund for each job: 3 jobs would make 7
  // rows. Another row would mean that a repeated `fail` was booked again.
  expect(sums).toHaveLength(1 + 2 * (jobs.length + later.length));
  // The lowest point is the rest left after the first burst. All jobs cost the same, so a later
  // start can only spend what a refund brought back and never goes below it.
  expect([Math.min(...sums), sums.at(-1)]).toEqual([balance, WELCOME_TOKENS]);
});

test('the first ending of a job stands, and every later one gets its answer', async () => {
  const { ask, credential } = await backend.person();
  const start = async () => (await ask('/api/jobs/start', minute)).body.jobId as string;
  const fail = async (id: string) =>
    (await ask(`/api/jobs/${id}/fail`, { stage: 'cancelled' })).body.refunded;

  const done = await start();
  for (let report = 0; report < 2; report++)
    expect((await settle(credential, done, { outcome: 'done' })).body).toEqual({
      state: 'settled',
      refunded: 0,
    });
  // The job is settled, so failing it now returns nothing, however often it is tried.
  expect([await fail(done), await fail(done)]).toEqual([0, 0]);

  const failed = await start();
  const { body } = await settle(credential, failed, { outcome: 'failed', stage: 'composite' });
  expect(body.refunded).toBeGreaterThan(0);
  expect([await fail(failed), await fail(failed)]).toEqual([body.refunded, body.refunded]);
  // Even a report of success gets the refund's answer, since the state no longer changes once it
  // has left `active`.
  expect((await settle(credential, failed, { outcome: 'done' })).body).toEqual(body);
});

test('a job has the id that its starter chose, unless another job has it', async () => {
  const { ask } = await backend.person();
  const chosen = { ...minute, jobId: crypto.randomUUID() };
  expect((await ask('/api/jobs/start', chosen)).body).toEqual({ jobId: chosen.jobId });
  // The first id is in use and the second isn't a UUID. Neither is refused: the job starts under a
  // random id instead.
  for (const taken of [chosen, { ...minute, jobId: '../other' }])
    expect((await ask('/api/jobs/start', taken)).body.jobId).not.toBe(taken.jobId);
  expect((await ask(`/api/jobs/${chosen.jobId}/fail`, {})).body.refunded).toBeGreaterThan(0);
});

test('a job belongs to whoever started it, even after signing out', async () => {
  const owner = await backend.person();
  const stranger = await backend.person();
  const { jobId } = (await owner.ask('/api/jobs/start', minute)).body;
  // A signed-in stranger gets 404 for a job that does exist, so the answer doesn't reveal it;
  // without any sign-in it is 401.
  expect((await stranger.ask(`/api/jobs/${jobId}/fail`, {})).status).toBe(404);
  expect((await settle(stranger.credential, jobId, { outcome: 'done' })).status).toBe(404);
  expect((await backend.ask(`/api/jobs/${jobId}/fail`, {})).status).toBe(401);
  await owner.ask('/api/auth/sign-out', {});
  // The session is over, but the hash of its credential is stored with the job and still matches.
  expect((await settle(owner.credential, jobId, { outcome: 'done' })).body.state).toBe('settled');
});

test('a restart keeps accounts, sessions, tokens and saved styles', async () => {
  const first = await startBackend();
  const { ask, email, password, credential } = await first.person();
  const presets = [{ name: 'Bold', config: { style: 'Heavy' } }];
  expect((await ask('/api/presets', { presets }, 'PUT')).status).toBe(204);
  const { jobId } = (await ask('/api/jobs/start', minute)).body;
  const before = (await ask('/api/me')).body;
  await first.close();

  const second = await startBackend({ dataFolder: first.dataFolder });
  const again = await second.signIn(email, password);
  // Compared while the job is still active, so the tokens set aside for it must have survived too.
  expect((await again.ask('/api/me')).body).toEqual(before);
  expect((await again.ask('/api/presets')).body).toEqual({ presets });
  // Uses the credential from before the restart, which works only if the session and the key that
  // signs it were both kept.
  const kept = await fetch(`${second.origin}/api/me`, { headers: { authorization: `Bearer ${credential}` } });
  expect(kept.status).toBe(200);
  expect((await again.ask(`/api/jobs/${jobId}/fail`, {})).body.refunded).toBeGreaterThan(0);
  await second.remove();
});
