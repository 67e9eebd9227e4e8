/*
 * Kills a backend in the middle of a burst of starts and endings, then checks that jobs, bookings
 * and balance still agree. The server has to be a process of its own for that, so it is bundled
 * into one file and spawned. Backends started through the test driver create the account
 * beforehand and open the same data folder afterwards.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { backendClient, startBackend } from '../../tests/drivers/backend.ts';
import { WELCOME_TOKENS } from '../accounts/standing.ts';
import { openStore } from '../data/openStore.ts';

const root = fileURLToPath(new URL('../..', import.meta.url));
/**
 * The process id keeps parallel test runs from overwriting each other's bundle. It lies inside the
 * project because packages stay external, and Node looks for them in `node_modules` upwards from
 * the file.
 */
const program = join(root, `build/tests/backend-${process.pid}.mjs`);
let server: ChildProcess | undefined;

beforeAll(async () => {
  const entryPoints = [join(root, 'backend/server.ts')];
  await build({
    entryPoints,
    outfile: program,
    bundle: true,
    platform: 'node',
    format: 'esm',
    packages: 'external',
  });
});
afterAll(() => {
  // There is no server when the build or an earlier step failed.
  server?.kill('SIGKILL');
  rmSync(program, { force: true });
});

async function serve(dataFolder: string): Promise<string> {
  const env = { ...process.env, TESSARY_BACKEND_DATA: dataFolder, TESSARY_BACKEND_PORT: '0' };
  server = spawn(process.execPath, [program], { env, stdio: ['ignore', 'pipe', 'inherit'] });
  // Port 0 lets the system choose, so the origin is only known from the line the program prints.
  // The loop ends without one when the output closes.
  for await (const line of createInterface({ input: server.stdout! })) {
    const origin = /ready at (\S+)/.exec(line)?.[1];
    if (origin) return origin;
  }
  throw new Error('The backend ended before it was ready.');
}

test('a kill in the middle of a burst neither loses nor doubles a token', async () => {
  const first = await startBackend();
  const { dataFolder } = first;
  const { id, credential, ask: before } = await first.person();
  await before('/api/me');
  await first.close();

  const ask = backendClient(await serve(dataFolder), { authorization: `Bearer ${credential}` });
  const seen = new Map<string, string>();
  let answers = 0;
  const note = (jobId: string, state: string) => {
    seen.set(jobId, state);
    // 120 runs give up to 240 answers, so at the 60th many requests are still on their way.
    // SIGKILL leaves the process no chance to finish or clean up.
    if (++answers === 60) server!.kill('SIGKILL');
  };
  const runs = Array.from({ length: 120 }, async (_, i) => {
    // Ten seconds of an edit cost 6 * 10 / 60 = 1 token, which keeps so many jobs affordable.
    const { jobId } = (await ask('/api/jobs/start', { mode: 'edit', durationSec: 10 })).body;
    // Noted before the ending is asked for, so a lost second answer leaves the job as `active` in
    // the map.
    note(jobId, 'active');
    const { body } = await (i % 2
      ? ask(`/api/jobs/${jobId}/fail`, {})
      : ask(`/api/jobs/${jobId}/settle`, { outcome: 'done' }));
    note(jobId, body.state);
  });
  const ended = await Promise.allSettled(runs);
  // Shows that the kill really interrupted something; otherwise the checks below would prove
  // little.
  expect(ended.some(({ status }) => status === 'rejected')).toBe(true);

  const second = await startBackend({ dataFolder });
  const store = openStore(join(dataFolder, 'tokens.sqlite'));
  const jobs = store.prepare<[], { id: string; state: string; tokens: number }>('SELECT * FROM job').all();
  const bookings = store
    .prepare<[string], number>('SELECT tokens FROM booking WHERE account = ?')
    .pluck()
    .all(id);
  store.close();
  const sum = (list: number[]) => list.reduce((total, tokens) => total + tokens, 0);
  // Active and settled jobs both keep their tokens; only refunded ones gave them back.
  const held = sum(jobs.filter(({ state }) => state !== 'refunded').map(({ tokens }) => tokens));

  const { body: me } = await backendClient(second.origin, { authorization: `Bearer ${credential}` })(
    '/api/me',
  );
  // Comparing with the jobs finds a job without its booking or a refund without its state.
  // Comparing with the sum of the bookings finds a wrong running balance.
  expect(me.balance).toBe(WELCOME_TOKENS - held);
  expect(me.balance).toBe(sum(bookings));
  const stateOf = new Map(jobs.map((job) => [job.id, job.state]));
  for (const [jobId, state] of seen) {
    // An ending whose answer was lost may have been booked; one that was answered must have been.
    if (state === 'active') expect(stateOf.has(jobId)).toBe(true);
    else expect(stateOf.get(jobId)).toBe(state);
  }
  await second.remove();
});
