/*
 * Runs the multicam services over small files in a scratch folder, with a pass runner that starts
 * no engine. A test saves a plan where it needs one, asks for an analysis, a render or a
 * measurement, waits for the recorded pass and then ends it with a chosen result. What follows is
 * read from the events sent, the tokens handed back, the run registry and the files left on disk.
 * Much of it happens after the launch has answered, so the tests poll for it. Plan edits, plan
 * checks and master copies are called directly, without a pass.
 */
import { existsSync, linkSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import type { DesktopApp } from '../../desktop/types.ts';
import type { EngineEvent } from '../../shared/records/engineEvent.ts';
import type { MulticamJob } from '../../shared/records/multicam.ts';
import { footageIn, saveShoot } from '../../tests/drivers/records/savedShoot.ts';
import { scratchFolder } from '../../tests/drivers/scratchFolder.ts';
import type { PassRequest, PassResult } from '../engine/runPass.ts';
import { createRuns } from '../engine/runs.ts';
import { createMulticamServices } from './multicamServices.ts';
import { rigFromArg, rigOfJob } from './rigArguments.ts';

// Vitest hoists this above the imports, so the services get it too. It hands back the given send
// unchanged, and events reach the test's own list directly.
vi.mock('../engine/trackRun.ts', () => ({ trackRun: (_: unknown, { send }: { send: unknown }) => send }));
// Two tests stub environment variables; a stub left behind would change the stall limit or the
// fast cut for the tests after them.
afterEach(() => vi.unstubAllEnvs());

/**
 * The base URL is the one address that isAllowedApiUrl accepts below. Tests that need a second set
 * of tokens spread this and change jobId.
 */
const API = { baseUrl: 'http://localhost', sessionToken: 'secret', jobId: 'paid' };
/**
 * What a pass ends with unless the test overrides a field. An override of just { signal: 'SIGSEGV'
 * } therefore still carries code 0, and the signal alone has to make it a failure.
 */
const ENDED = {
  code: 0,
  signal: null,
  sawDone: false,
  sawError: false,
  stalled: false,
  abandoned: false,
  stderr: '',
};

/** The host's services with an engine whose passes end when the test says so. */
function startHost(names = [['a.mp4'], ['b.mp4', 'c.mp4']]) {
  const root = scratchFolder();
  // The two folders are siblings, so '../data/multicam/x.mp4' seen from the output folder lands in
  // the work folder, and '../x.mp4' lands outside both output roots.
  const [userData, out] = [join(root, 'data'), join(root, 'out')];
  const rig = footageIn(out, names);
  const started: (PassRequest & {
    job: MulticamJob;
    end(result: Partial<PassResult>, outputs?: string[]): void;
  })[] = [];
  const runPass = (request: PassRequest) =>
    new Promise<PassResult>((resolve) => {
      // The done event goes out before the promise resolves, so the host has heard of it by the
      // time it sees the pass's result.
      const end = (result: Partial<PassResult>, outputs: string[] = []) => {
        if (result.sawDone) request.onEvent({ type: 'done', runId: request.runId, outputs });
        resolve({ ...ENDED, ...result });
      };
      // The job file is read at once because the host deletes it when the run is over.
      started.push({ ...request, job: JSON.parse(readFileSync(request.jobPath, 'utf8')), end });
    });
  // keepAwake returns letSleep, so a call of letSleep means that the computer may sleep again.
  const [handBack, letSleep, runs] = [vi.fn(), vi.fn(), createRuns()];
  const app = {
    version: '1',
    path: () => userData,
    system: { keepAwake: () => letSleep },
  } as unknown as DesktopApp;
  // Both the footage folder and the multicam work folder count as output roots. A refusal to write
  // over a camera or into the work folder must therefore come from a check of its own, not from
  // the roots.
  const services = createMulticamServices(
    app,
    { runs, runPass, handBack, begin() {}, charge() {} },
    { outputRoots: () => [out, join(userData, 'multicam')], isAllowedApiUrl: (url) => url === API.baseUrl },
  );
  const events: EngineEvent[] = [];
  return {
    ...{ ...services, rig, out, runs, events, started, handBack, letSleep },
    send: (event: EngineEvent) => void events.push(event),
    save: (change?: Parameters<typeof saveShoot>[2]) => saveShoot(rig, userData, change),
    // The change replaces whole top-level fields: a test that alters one field of api has to
    // spread API itself.
    job: (change: Partial<MulticamJob> = {}, cameras = rig) => ({
      ...{
        mode: 'multicam',
        inputs: cameras.map(([lead]) => lead),
        cameras: cameras.map((files) => ({ files })),
      },
      ...{ api: API, ...change },
    }),
    // The index counts passes of all kinds since startHost, in the order they started. A
    // measurement, another measurement and an analysis are 0, 1 and 2.
    pass: (index = 0) => vi.waitUntil(() => started[index], { timeout: 20_000, interval: 5 }),
  };
}

test.each<[unknown, string]>([
  [['a'], 'multicam requires at least 2 inputs'],
  [[['a'], []], 'multicam inputs must be local video files'],
  [[['a', 'b'], ['b']], 'a file is listed twice: b'],
  [{ inputs: [['a'], ['b']] }, 'multicam inputs must be local video files'],
  [
    { inputs: ['a'], cameras: [{ files: ['a'] }, { files: ['b'] }] },
    'multicam inputs must name one file of each camera',
  ],
  [
    { inputs: ['a', 'c'], cameras: [{ files: ['a'] }, { files: ['b'] }] },
    "multicam input 2 is not one of its camera's files",
  ],
])('%j is no rig', (given, message) => {
  // An array is tried as a bare rig argument, an object as a job, whose inputs must agree with its
  // cameras.
  expect(() => (Array.isArray(given) ? rigFromArg(given) : rigOfJob(given))).toThrow(message);
});

test('a second analysis joins the first and gets its own tokens back; the credential stays out of the folder', async () => {
  const { launches, edits, job, rig, runs, send, events, pass, started, handBack, letSleep, save } =
    startHost();
  save();
  // The sender of the first request must not be called: once a second request has joined, the
  // outcome goes to that one's sender.
  const runId = await launches.analyze(job(), false, () => expect.unreachable());
  const second = { ...API, jobId: 'second' };
  expect(await launches.analyze(job({ api: second }), false, send)).toBe(runId);
  expect(await runs.endingOf('second')).toBe('cancelled');
  const running = await pass();
  // The token travels in the request, beside the job file. The two cameras with one and two files
  // become three inputs, as the engine is given all files in one flat list.
  expect(running).toMatchObject({
    sessionToken: 'secret',
    job: { inputs: rig.flat(), api: { sessionToken: '' } },
  });
  // While the analysis runs, a measurement and a nudge answer null instead of waiting or throwing.
  expect([await launches.measure(rig), await edits.nudgeOffset(rig, 1, 1)]).toEqual([null, null]);
  expect(await edits.setAudioCamera(rig, rig[1]![0])).toEqual({ ok: false, reason: 'busy' });

  running.end({ sawDone: true });
  await expect.poll(() => events).toMatchObject([{ type: 'done', runId }]);
  // Joining started no second pass, and the tokens of the first request are not handed back, since
  // the run used them.
  expect([started.length, handBack.mock.calls, existsSync(running.jobPath)]).toEqual([
    1,
    [[second, 'cancelled']],
    false,
  ]);
  expect(letSleep).toHaveBeenCalledOnce();
});

test('an analysis whose tokens a reloaded page has handed back never starts, and the next one does', async () => {
  const { launches, job, runs, started, handBack, pass, send, save } = startHost();
  save();
  // Marks the tokens as given up before the analysis asks for them. The mark goes by job id, which
  // is why the request with the id 'second' gets through.
  runs.givenUp.add(API.jobId);
  await launches.analyze(job(), false, () => expect.unreachable());
  await vi.waitUntil(() => handBack.mock.calls.length > 0);
  expect([started, handBack.mock.calls]).toEqual([[], [[expect.objectContaining(API), 'cancelled']]]);
  await launches.analyze(job({ api: { ...API, jobId: 'second' } }), false, send);
  expect((await pass()).job.api.jobId).toBe('second');
});

test('whoever joined an analysis hears that it could not start', async () => {
  const { launches, job, send, events, save } = startHost();
  const { path } = save();
  // A folder in the plan's place makes reading fail with something other than a missing file,
  // which would merely count as no plan.
  rmSync(path);
  mkdirSync(path);
  // Neither call is awaited here, so that the second can join while the first is still on its way
  // to failing.
  const first = launches.analyze(job(), false, () => expect.unreachable());
  const joined = launches.analyze(job({ api: { ...API, jobId: 'second' } }), false, send);
  await expect(first).rejects.toThrow('could not be read');
  await expect
    .poll(async () => events)
    .toMatchObject([{ type: 'error', runId: await joined, message: expect.stringContaining('be read') }]);
});

test("a paid analysis in another order than the saved plan's is refused; a re-cut is moved into that order", async () => {
  const { launches, job, rig, send, pass, save } = startHost([['a.mp4'], ['b.mp4']]);
  save();
  // The saved order is a, b and this job lists b, a. Its wideIndex 0 means b, which is index 1 in
  // the saved order; proxyless 1 means a, which becomes 0; the speaker pick moves from 0 to 1.
  const swapped = job(
    { wideIndex: 0, proxyless: [1], speakerPicks: [{ part: 0, speaker: 0, camera: 0 }] },
    rig.toReversed(),
  );
  await expect(launches.analyze(swapped, false, send)).rejects.toThrow('priced on another camera order');
  await launches.analyze(swapped, true, send);
  const { job: given } = await pass();
  expect(given).toMatchObject({
    inputs: rig.flat(),
    wideIndex: 1,
    proxyless: [0],
    speakerPicks: [{ camera: 1 }],
  });
  // With one file per camera the inputs say it all, and forEngine drops the cameras field.
  expect(given).not.toHaveProperty('cameras');
});

test.each<['analyze' | 'render', Partial<PassResult>, string, string]>([
  [
    'analyze',
    { stalled: true },
    'multicam',
    'for 1 minute, so it was stopped. What it finished is saved — analyse again to carry on. (LMX-MC-6103)',
  ],
  [
    'render',
    { stalled: true },
    'render',
    'for 21 minutes, so it was stopped. The cut is kept — make the episode again. (LMX-MC-6103)',
  ],
  [
    'analyze',
    { code: 1, stderr: 'Error: ENOSPC: no space left on device' },
    'multicam',
    'Not enough disk space',
  ],
  ['render', { signal: 'SIGSEGV' }, 'render', 'engine exited with signal SIGSEGV (LMX-ENGINE-3002)'],
])('%s that ends with %j gives one answer and one hand-back', async (kind, result, stage, message) => {
  // 60000 ms is the "1 minute" of the analysis message. Under the same setting the render's
  // message speaks of 21 minutes.
  vi.stubEnv('LUMVEX_MULTICAM_STALL_MS', '60000');
  const { launches, job, send, events, pass, handBack, save } = startHost();
  const { folder } = save();
  const before = readdirSync(folder);
  const asked = job({
    outputPath: join(folder, 'master.mp4'),
    shots: [{ start: 0, end: 600, camera: 0, reason: 'auto' }],
  });
  await (kind === 'render' ? launches.render(asked, send) : launches.analyze(asked, false, send));
  // Leaves behind what an unfinished render would, so that the clean-up has something to remove.
  // The folder must afterwards list the same names as before the launch.
  if (kind === 'render')
    for (const name of ['master_parts', 'master.part.mp4']) mkdirSync(join(folder, name));
  (await pass()).end(result);
  await expect
    .poll(() => events)
    .toMatchObject([{ type: 'error', stage, message: expect.stringContaining(message) }]);
  await expect.poll(() => readdirSync(folder)).toEqual(before);
  expect(handBack).toHaveBeenCalledOnce();
});

test.each<['analyze' | 'render', string, (out: string) => Partial<MulticamJob>]>([
  ['analyze', 'not allowed to talk to', () => ({ api: { ...API, baseUrl: 'https://elsewhere.test' } })],
  [
    'render',
    'not allowed to talk to',
    (out) => ({ api: { ...API, baseUrl: 'https://elsewhere.test' }, outputPath: join(out, 'x.mp4') }),
  ],
  ['render', "outside the app's output locations", () => ({ outputPath: '/x.mp4' })],
  ['render', 'would replace the video', (out) => ({ outputPath: join(out, 'c.mp4') })],
])('%s is refused: %s', async (kind, refusal, change) => {
  const { launches, job, out, send, events, started } = startHost();
  // The rows hold functions because the output folder exists only once startHost has run.
  const asked = job(change(out));
  const runId = await (kind === 'render'
    ? launches.render(asked, send)
    : launches.analyze(asked, false, send));
  // The run id is answered before the refusal is sent; otherwise the caller would get an error for
  // a run it doesn't know yet.
  expect(events).toEqual([]);
  await expect
    .poll(() => events)
    .toMatchObject([{ runId, stage: 'spawn', message: expect.stringContaining(refusal) }]);
  expect(started).toEqual([]);
});

test('a measurement answers the length, and gives way to an analysis', async () => {
  const { launches, job, rig, send, pass, runs } = startHost();
  const first = launches.measure(rig);
  const file = join((await pass()).workdir, 'measured.json');
  writeFileSync(file, '{"spanSec":130.4}');
  (await pass()).end({ sawDone: true }, [file]);
  expect([await first, existsSync(file)]).toEqual([130.4, false]);

  const second = launches.measure(rig);
  const measuring = await pass(1);
  await launches.analyze(job(), false, send);
  // The mark doesn't end this pass by itself, so the test ends it with a failing code. The
  // measurement then answers null and the analysis is the third pass.
  expect(runs.cancelled.has(measuring.runId)).toBe(true);
  measuring.end({ code: 143 });
  expect([await second, (await pass(2)).pass]).toEqual([null, 'all']);
});

test('a render asked for anew, as after a reload, takes the place of the one that writes the same file', async () => {
  const { launches, job, out, send, pass, runs, save } = startHost();
  const asked = job({ outputPath: join(out, 'x.mp4'), shots: save().read().shots });
  const first = await launches.render(asked, send);
  // Waits until the first render is really at work, so that the second has one to displace.
  await pass();
  await launches.render(asked, send);
  expect(runs.cancelled).toEqual(new Set([first]));
  (await pass()).end({ code: 143 });
  (await pass(1)).end({ sawDone: true });
  await expect.poll(() => runs.liveRuns.size).toBe(0);
  await launches.render(asked, send);
  // The mark of the first render is gone once its run is over, and the third finds no live render
  // to cancel.
  expect(runs.cancelled.size).toBe(0);
});

const PICK = { widePath: null, street: false, reactions: false };

test.each<[string, (host: ReturnType<typeof startHost>) => unknown, boolean | string, string]>([
  ['no plan', () => {}, false, 'none'],
  ['a fast cut', ({ save }) => void save(), true, 'cut'],
  ['a fast cut, and reactions are wanted', ({ save }) => save() && { reactions: true }, true, 'decode'],
  [
    'a fast cut for another wide camera',
    ({ save, rig }) => save() && { widePath: rig[1]![0] },
    true,
    'decode',
  ],
  [
    'a fast cut that is switched off',
    ({ save }) => save() && void vi.stubEnv('LUMVEX_NO_FAST_CUT', '1'),
    true,
    'decode',
  ],
  ['a full analysis', ({ save }) => save({ scores: { 0: [1] } }) && { reactions: true }, true, 'cut'],
  ['a missing envelope', ({ save }) => rmSync(join(save().folder, 'cam1.seg1.env.npz')), true, 'decode'],
  [
    'changed footage',
    ({ save, rig }) => save() && writeFileSync(rig[1]![1]!, 'other footage'),
    false,
    'none',
  ],
  ['a damaged plan', ({ save }) => writeFileSync(save().path, '{'), false, 'none'],
  [
    'a plan that cannot be opened',
    ({ save }) => [save().path].forEach((path) => void [rmSync(path), mkdirSync(path)]),
    'unreadable',
    'unreadable',
  ],
])('with %s', async (_, prepare, hasTranscript, verdict) => {
  const host = startHost();
  // A row that prepares files but returns nothing spreads undefined, which adds no field, and the
  // plain PICK stays.
  const pick = { ...PICK, ...(prepare(host) as object) };
  // The plan was saved in the other camera order, and both checks must find it all the same.
  const rig = host.rig.toReversed();
  expect([await host.plans.transcriptCheck(rig), await host.plans.recutCheck(rig, pick)]).toEqual([
    hasTranscript,
    verdict,
  ]);
});

test('a nudge moves all files of a camera and keeps what the host does not know', async () => {
  const { edits, rig, save } = startHost();
  const { read } = save();
  // A step of 5.01 is too large and the first camera can't be moved; both answer null.
  expect([await edits.nudgeOffset(rig, 1, 5.01), await edits.nudgeOffset(rig, 0, 1)]).toEqual([null, null]);
  expect((await edits.nudgeOffset(rig, 1, -2))?.cameras[1]).toMatchObject({
    offsetSec: -1,
    coverage: [
      [1, 11],
      [13, 20],
    ],
  });
  // Read from disk again: autoWide and driftPpm must survive the rewriting of the plan.
  expect(read()).toMatchObject({
    autoWide: 0,
    cameras: [{}, { segments: [{ driftPpm: 50 }, { offsetSec: -13 }] }],
  });
  expect(await edits.setAudioCamera(rig, rig[1]![0])).toEqual({ ok: false, reason: 'coverage' });
});

test('the episode of a camera whose name is as long as the disk takes is handed on', async () => {
  // In UTF-8 the name takes 83 × 3 + 4 = 253 bytes, just under the usual limit of 255. With
  // "-episode" added it would be 261, so the copy's name has to be shortened.
  const { masters, rig, save } = startHost([[`${'長'.repeat(83)}.mp4`], ['b.mp4']]);
  writeFileSync(join(save().folder, 'master.mp4'), 'episode');
  expect(existsSync(await masters.episodeCopy(rig))).toBe(true);
});

// A nudge of 5 from 598 stops at 600 instead of reaching 603, but an offset that is already beyond
// 600 moves freely, from 900 to 905.
test.each([
  [598, 600],
  [900, 905],
])('a one-file camera at %i s is nudged to %i s', async (offsetSec, nudged) => {
  const { edits, rig, save } = startHost([['a.mp4'], ['b.mp4']]);
  const [wide, closeUp] = save().read().cameras;
  save({ cameras: [wide!, { ...closeUp!, offsetSec }] });
  expect((await edits.nudgeOffset(rig, 1, 5))?.cameras[1]?.offsetSec).toBe(nudged);
});

test('a master is fresh until its cut, its sync or its file changes, and is never saved over what it needs', async () => {
  const { launches, masters, edits, job, rig, out, send, events, pass, save } = startHost();
  const { folder, read } = save();
  const [master, { shots }] = [join(folder, 'master.mp4'), read()];
  const asked = job({ outputPath: master, shots });
  await launches.render(asked, send);
  // The file must exist before the pass ends, because the stamp notes its size and modification
  // time.
  writeFileSync(master, 'episode');
  (await pass()).end({ sawDone: true });
  await expect.poll(() => events).toHaveLength(1);

  // The same cut told differently: cameras swapped, shot indexes swapped with them (1 - camera),
  // another file leading and another pace. The key is built in the plan's order from sorted files
  // and the shots, so it comes out equal.
  const sameCut = job(
    { cutPace: 'fast', shots: shots.map((shot) => ({ ...shot, camera: 1 - shot.camera })) },
    [rig[1]!.toReversed(), rig[0]!],
  );
  const jobs = [asked, sameCut, job({ shots, slowZoom: true }), job({ shots: shots.slice(1) })];
  expect(await Promise.all(jobs.map(masters.isFresh))).toEqual([true, true, false, false]);
  // A page that was reloaded during a long copy asks for it again.
  const copies = [1, 2].map(() => masters.exportMaster(asked, join(out, 'copy.mp4')));
  expect(await Promise.all(copies)).toEqual(['copied', 'copied']);
  // A hard link is the same file under another name. Comparing paths would miss it, and the copy
  // would replace one of the master's own names.
  linkSync(master, join(out, 'link.mp4'));
  const refusals = {
    'x.mov': 'ends in .mp4',
    '../x.mp4': "can't be saved there",
    '../data/multicam/x.mp4': 'work folder',
    'c.mp4': 'one of its cameras',
    'link.mp4': 'working copy',
  };
  for (const [name, refusal] of Object.entries(refusals))
    await expect(masters.exportMaster(asked, join(out, name))).rejects.toThrow(refusal);
  // The offsets in the plan are part of the master's key, so half a second of nudge makes the
  // rendered file stale, though neither the job nor the master has changed.
  await edits.nudgeOffset(rig, 1, 0.5);
  expect([await masters.exportMaster(asked, join(out, 'x.mp4')), existsSync(join(out, 'x.mp4'))]).toEqual([
    'stale',
    false,
  ]);
});
