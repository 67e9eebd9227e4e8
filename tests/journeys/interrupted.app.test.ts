/*
 * Disturbs exports at different moments and checks that each ends with its tokens refunded,
 * nothing left over and at most one error told to the page. All tests share one app and one job.
 * Most exports write into a named pipe without a reader, which holds them at the saving step until
 * the test acts. `expectNothingLeftOf` also clears the way for the next test, which needs the same
 * pipe name to be free.
 */
import { execFileSync } from 'node:child_process';
import { copyFileSync, rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { caption0 } from '../../shared/looks/defaultLooks.ts';
import type { RenderJob } from '../../shared/records/renderJob.ts';
import { openPaidRuns, type PaidRun, type PaidRuns } from '../drivers/window/paidRuns.ts';
import { spokenFootage } from '../fixtures/spokenFootage.ts';

let runs: PaidRuns;
let job: Partial<RenderJob> & { input: string };
/**
 * Must be the very path under which the app saves the unfinished video, or the pipe would not stop
 * anything.
 */
let part: string;

beforeAll(async () => {
  const film = spokenFootage({ width: 320, height: 180, frameRate: 5, sentences: ['money'] });
  // Other tests keep the machine busy: at its usual low priority the engine would wait for all of them.
  runs = await openPaidRuns({ LUMVEX_PERF_MODE: 'max' });
  const captions = { ...caption0(), anim: 'none' as const };
  // Ready-made words spare the export its transcription; the test that cancels at that stage takes
  // them away again.
  const words = [{ text: 'money', start: 0.3, end: 0.9 }];
  job = { input: (await film).path, resolution: '720p', reframe: false, captions, words };
  part = join(runs.outputDir, 'video.part.mp4');
});
afterAll(() => runs?.[Symbol.asyncDispose]());

/** An export that can't finish before the test has done its harm: it writes its video into a pipe that nobody reads. */
function endlessExport(change: Partial<RenderJob> = {}, cancelAt?: string): Promise<PaidRun> {
  // `mkfifo` fails if the name exists, so a remnant of an earlier test would show up here.
  execFileSync('mkfifo', [part]);
  return runs.export({ ...job, ...change }, cancelAt);
}

/** The process that is stuck saving the video. */
async function saving(run: PaidRun) {
  await run.reaches('render');
  const find = () => runs.engineProcesses().find(({ command }) => command.includes(part));
  // The stage can be announced before its process is up, hence the poll.
  await expect.poll(find).toBeDefined();
  return find()!;
}

async function expectNothingLeftOf(run: PaidRun): Promise<void> {
  await expect.poll(runs.leftOvers).toEqual([]);
  await expect.poll(run.ledger).toBe('reserved, refunded: refunded');
  // The session token of the run must not reach the log, whichever way the export ended.
  expect(runs.app().host.log()).not.toContain(run.api.sessionToken);
}

async function expectOneError(run: PaidRun, message: RegExp): Promise<void> {
  // Waits for an ending first, since the cleanup may be seen before the error arrives. The final
  // comparison also fixes the length: one ending, no more.
  await expect.poll(run.endings).not.toEqual([]);
  await expectNothingLeftOf(run);
  expect(await run.endings()).toMatchObject([{ type: 'error', message: expect.stringMatching(message) }]);
}

test.each(['transcribe', 'overlay-render', 'render'])('a cancel at stage %s is silent', async (stage) => {
  // Transcription only happens without given words, and the cache is turned off so that an earlier
  // transcript cannot replace it.
  const run = await endlessExport(stage === 'transcribe' ? { words: null, cache: false } : {}, stage);
  await run.reaches(stage);
  await expectNothingLeftOf(run);
  // Read after the refund has arrived, so an ending sent along with the cleanup would be seen.
  expect(await run.endings()).toEqual([]);
});

test('a killed engine', async () => {
  const run = await endlessExport();
  // The stuck process is a child of the engine, so the signal goes to its parent.
  process.kill((await saving(run)).parent, 'SIGKILL');
  await expectOneError(run, /^engine exited with signal SIGKILL \(LMX-ENGINE-3002\)$/);
});

// `/dev/full` is a Linux device on which each write fails for lack of space, so no disk has to be
// filled.
test.runIf(process.platform === 'linux')('a full disk', async () => {
  const run = await runs.export(job);
  // Only now: a job whose video would go through a link out of its folder is refused.
  symlinkSync('/dev/full', part);
  await expectOneError(run, /^Not enough disk space in ".*clips-projects"/);
});

test('a job that the host refuses', async () => {
  await expectOneError(
    await runs.export({ ...job, outputPath: '/video.mp4' }),
    /outside the app's output locations/,
  );
});

test('a source that is taken away', async () => {
  const input = join(runs.folder, 'my talk.mp4');
  // A copy is removed, because the other tests still need the shared source.
  copyFileSync(job.input, input);
  const run = await runs.export({ ...job, input });
  rmSync(input);
  await expectOneError(run, /^"my talk.mp4" .* Is the file still there\? \(LMX-ENGINE-3003\)$/);
});

test('a cancel while the backend is down reaches it later', async () => {
  const run = await endlessExport();
  await saving(run);
  await runs.whileBackendIsDown(async () => {
    await runs.app().page.evaluate((runId) => window.lumvex.cancelRender(runId), run.runId);
    // Waiting for this line makes sure that the cancel met the outage before the backend returns.
    // The refund must then follow without a second cancel.
    await expect.poll(() => runs.app().host.log()).toContain('could not end a job at the backend');
  });
  await expectNothingLeftOf(run);
});

test('a host that is killed between the passes is tidied up after at its next start', async () => {
  const run = await endlessExport();
  await run.reaches('overlay-render');
  runs.engineProcesses();
  runs.app().host.process.kill('SIGKILL');
  await runs.app().host.exited;
  // Engine processes must end without their host, before the next start could tidy them away.
  await expect.poll(runs.engineProcesses).toEqual([]);
  await runs.launchAgain();
  await expectNothingLeftOf(run);
});

test('a quit leaves nothing for the next start to do', async () => {
  const run = await endlessExport();
  await saving(run);
  // SIGTERM, unlike SIGKILL, lets the host clean up. There is no relaunch here, so the refund and
  // the cleanup have to come from the quitting host itself.
  runs.app().host.process.kill('SIGTERM');
  await runs.app().host.exited;
  await expect.poll(runs.engineProcesses).toEqual([]);
  await expectNothingLeftOf(run);
});
