// A shoot of real voices and faces through the bridge, the host and the engine.
import {
  copyFileSync,
  existsSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  utimesSync,
} from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { probeSource } from '../../engine/compose/plan/probeSource.ts';
import { createFfmpeg } from '../../engine/ffmpeg/ffmpeg.ts';
import { listen, SYNC_RATE } from '../../engine/multicam/sync/listen.ts';
import { matchSound } from '../../engine/multicam/sync/matchSound.ts';
import { createPassTimer } from '../../engine/protocol/passTimer.ts';
import { engineCanReadPlan } from '../../shared/multicam/engineCanReadPlan.ts';
import type { MulticamJob, Shot } from '../../shared/records/multicam.ts';
import { talkerShownShare } from '../drivers/passes/shootPasses.ts';
import { openPaidRuns, type PaidRun, type PaidRuns } from '../drivers/window/paidRuns.ts';
import { recordedAt } from '../fixtures/conversation.ts';
import { framesIn, MASTER_STARTS_SEC, makeShoot, type Shoot } from '../fixtures/shoot.ts';

/**
 * For states that settle after a run has ended, such as the ledger and the clean-up. They are
 * polled every 50 ms, for two minutes at most.
 */
const PATIENT = { timeout: 120_000, interval: 50 };

let runs: PaidRuns;
let shoot: Shoot;
let rig: string[][];
let master: string;

type Bridge = Window['lumvex'];
type Member = Extract<keyof Bridge, `multicam${string}`>;
/**
 * Calls one multicam member of the bridge inside the page. The name and arguments travel as
 * parameters, because a function given to `evaluate` can't see variables of this process; they
 * must therefore be serialisable.
 */
const ask = <Name extends Member>(name: Name, ...args: Parameters<Bridge[Name]>) =>
  runs
    .app()
    .page.evaluate(
      (member, given) => (window.lumvex[member] as (...all: unknown[]) => unknown)(...given),
      name as Member,
      args as unknown[],
    ) as ReturnType<Bridge[Name]>;

/**
 * `inputs` lists the first file of each camera, `cameras` all of them. `change` is spread last, so
 * even an undefined value in it replaces a default, which the full analysis below uses to drop
 * `fastCut`. `rig` must be filled before this is called.
 */
const jobOf = (change: Partial<MulticamJob>) =>
  ({
    ...{
      mode: 'multicam',
      inputs: rig.map(([lead]) => lead),
      cameras: rig.map((files) => ({ files })),
      outputDir: '',
    },
    ...{
      cutPace: 'normal',
      wideFrequency: 'normal',
      reactions: false,
      slowZoom: false,
      fastCut: true,
      deferPreviews: true,
    },
    ...change,
  }) as MulticamJob;

/**
 * `cancelAt` names the stage at which the run is cancelled; without it the run goes to its end.
 */
const analyse = (change: Partial<MulticamJob> = {}, cancelAt?: string) =>
  runs.start('multicam', (api) => ask('multicamAnalyze', jobOf({ ...change, api })), cancelAt);
const recut = (change: Partial<MulticamJob> = {}, cancelAt?: string) =>
  runs.start(
    'multicam',
    (api) => ask('multicamAnalyze', jobOf({ ...change, api: { ...api, sessionToken: '' } }), { recut: true }),
    cancelAt,
  );
/**
 * `outputPath` stands before `change`, so a test could send the render elsewhere, while `api`
 * stands after it and can't be replaced.
 */
const render = (change: Partial<MulticamJob>, cancelAt?: string) =>
  runs.start(
    'multicam',
    (api) =>
      ask('multicamRender', jobOf({ outputPath: master, ...change, api: { ...api, sessionToken: '' } })),
    cancelAt,
  );

/** "done", or the stage and message of the one error. */
async function endOf(started: PaidRun | Promise<PaidRun>): Promise<string> {
  // Waits until the run has no stage left and joins whatever endings it reported. A run that ended
  // twice would read "done and done" and one without an ending as an empty text, so neither equals
  // "done".
  const run = await started;
  await run.reaches('no stage');
  const endings = await run.endings();
  return endings
    .map((event) => (event.type === 'error' ? `${event.stage}: ${event.message}` : event.type))
    .join(' and ');
}

const analysis = async () => (await ask('multicamReadAnalysis', rig))!;
const inWorkFolder = (name: string): string => join(dirname(master), name);
/**
 * The plan as raw text, so that a comparison notices any rewrite that changes it, not only a
 * changed cut.
 */
const planText = (): string => readFileSync(inWorkFolder('multicam.analysis.json'), 'utf8');
/**
 * What a run leaves behind: command lines of engine processes other than warm ones, and part-made
 * files beside the master. An empty list means that the run has cleaned up.
 */
const scratch = (): string[] => [
  ...runs.engineProcesses().flatMap(({ command }) => (command.includes('--warm') ? [] : command)),
  ...readdirSync(dirname(master)).filter((name) => /part|chunks|job\.json|trash/.test(name)),
];

async function expectRefunded(run: PaidRun): Promise<void> {
  await expect.poll(run.ledger, PATIENT).toBe('reserved, refunded: refunded');
  await expect.poll(scratch, PATIENT).toEqual([]);
}

beforeAll(async () => {
  [runs, shoot] = await Promise.all([
    openPaidRuns({ LUMVEX_THREADS: '3', LUMVEX_NO_WARM: '1' }),
    makeShoot(),
  ]);
  // Works on copies, since the last test changes the date of one file and then deletes it. The
  // nesting by camera is kept, so both flattened lists have the same order and can be paired by
  // index.
  rig = shoot.rig.map((files) => files.map((path) => join(runs.folder, basename(path))));
  for (const [index, path] of shoot.rig.flat().entries()) copyFileSync(path, rig.flat()[index]!);
  // The helpers for the plan and the scratch files take their folder from this path, so it has to
  // be known before any of them runs.
  master = await ask('multicamOutputPath', rig);
}, 600_000);
afterAll(() => runs?.[Symbol.asyncDispose]());

test.each(['ingest', 'sync', 'transcribe'])(
  'a cancel at "%s" hands the tokens back and leaves no transcript',
  async (stage) => {
    // These cancels come before any analysis has finished, so a transcript found afterwards could
    // only come from a cancelled run. A cancel reports neither "done" nor an error, hence the
    // empty endings.
    const run = await analyse({}, stage);
    await expectRefunded(run);
    expect(await run.endings()).toEqual([]);
    expect(await ask('multicamHasTranscript', rig)).toBe(false);
  },
);

test('a shoot is measured, and is not analysed for the price of a shorter one, nor re-cut for free', async () => {
  expect(await ask('multicamMeasure', rig)).toBe(60);
  // 44 s is less than the measured 60 s, so the run is refused and its reservation goes back.
  const run = await analyse({ quotedSec: 44 });
  expect(await endOf(run)).toBe('quote: this shoot is longer than it was priced for: 60 s (LMX-MC-6105)');
  await expectRefunded(run);
  // This relies on the tests above having left no finished analysis behind.
  expect(await endOf(recut())).toBe(
    'recut: the saved analysis of these cameras could not be read (LMX-MC-6104)',
  );
});

test('the analysis puts the cameras in step and follows the talker', async () => {
  const run = await analyse({ quotedSec: 60 });
  expect(await endOf(run)).toBe('done');
  // Accepts a single reservation that has come to an end other than a refund. The lookahead keeps
  // the poll going while the state is still "reserved".
  await expect.poll(run.ledger, PATIENT).toMatch(/^reserved: (?!refunded|reserved)/);
  // The cameras were put in step when the shoot was measured.
  const stages = (await run.events()).flatMap((event) => (event.type === 'stage' ? event.stage : []));
  // The set drops repeated reports of a stage but keeps the order in which each first came.
  expect([...new Set(stages)]).toEqual(['ingest', 'sync', 'transcribe', 'activity', 'arbitrate', 'done']);
  expect(engineCanReadPlan(JSON.parse(planText()))).toBe(true);

  const { cameras, shots, speakerParts, sampled, warnings } = await analysis();
  for (const [index, { offsetSec, durationSec, syncConfidence }] of cameras
    .flatMap(({ segments }) => segments!)
    .entries()) {
    // A file's time is master time plus `offsetSec`, so this is the master second at which the
    // file is half over: 20 s long with an offset of -35 gives 45. There the offset must agree
    // with the fixture within half a millisecond. `MASTER_STARTS_SEC` takes master time to the
    // clock that the recordings are described in.
    const middle = durationSec / 2 - offsetSec;
    expect(middle + offsetSec).toBeCloseTo(
      recordedAt(shoot.recordings[index]!, middle + MASTER_STARTS_SEC),
      3,
    );
    expect(syncConfidence).toBeGreaterThan(0.5);
  }
  // `toEqual` passes over undefined values, so leaving `warnings` out of the expectation means
  // that there must be none.
  expect({ roles: cameras.map(({ role }) => role), sampled, warnings }).toEqual({
    roles: ['wide', 'closeup', 'closeup'],
    sampled: true,
  });
  // Maps each speaker to the index of a camera, here the two close-ups and never the wide one at
  // 0.
  expect(speakerParts).toMatchObject([{ sure: true, cameras: { 0: 1, 1: 2 } }]);
  expect(talkerShownShare(shoot, shots)).toBeGreaterThan(0.9);
  // The two talk at once around second 40, and nobody does around 48.
  expect([40, 48].map((sec) => shots.find(({ end }) => end > sec)?.camera)).toEqual([0, 0]);
}, 600_000);

test('another style is cut from the saved work without reading any footage', async () => {
  const before = await analysis();
  expect(await ask('multicamRecutCheck', rig, { widePath: null, street: false, reactions: false })).toBe(
    'cut',
  );
  const run = await recut({ wideFrequency: 'often' });
  await run.reaches('no stage');
  // Zero ffmpeg calls is the proof that no footage was read; the unchanged words below show that
  // the transcript was taken over.
  expect(await run.endings()).toMatchObject([{ type: 'done', timing: { ffmpeg: { calls: 0 } } }]);
  const after = await analysis();
  expect(after).toMatchObject({ words: before.words, cut: { wideFrequency: 'often' } });
  expect(after.shots.map(({ reason }) => reason)).toContain('breather');
});

/** Part of the cut with a hole in it, and the last camera by hand into its gap, where the wide one stands in. */
const SHOTS: Shot[] = [
  { start: 3, end: 4.51, camera: 1, reason: 'auto' },
  { start: 4.51, end: 7.013, camera: 2, reason: 'auto' },
  { start: 20.4, end: 24, camera: 2, reason: 'manual' },
  { start: 37, end: 41.07, camera: 2, reason: 'manual' },
  { start: 41.07, end: 43, camera: 0, reason: 'auto' },
  { start: 43, end: 60, camera: 1, reason: 'auto' },
];

test('after a nudge and with another sound camera, the master shows each planned frame, in step with its sound', async () => {
  const nudgeSec = 0.2;
  expect(await ask('multicamNudgeOffset', rig, 2, nudgeSec)).not.toBeNull();
  // The third camera has a gap between its files and is refused as the source of the sound. The
  // second is accepted, and the render below uses it.
  expect(await ask('multicamSetAudioCamera', rig, rig[2]![0]!)).toEqual({ ok: false, reason: 'coverage' });
  expect(await ask('multicamSetAudioCamera', rig, rig[1]![0]!)).toMatchObject({
    analysis: { masterAudioCamera: 'cam1' },
  });
  expect(await endOf(render({ shots: SHOTS }))).toBe('done');

  const signal = new AbortController().signal;
  const ffmpeg = createFfmpeg({ engineHome: '', signal, timer: createPassTimer('test') });
  const { video, audio } = await ffmpeg.probe(master);
  const fps = video!.frameRate.num / video!.frameRate.den;
  // Where each shot begins in the output, as the sum of the lengths before it: 0, 1.51, 4.013,
  // 7.613, 11.683 and 13.613 s.
  const starts = SHOTS.map((_, index) =>
    SHOTS.slice(0, index).reduce((sum, { start, end }) => sum + end - start, 0),
  );
  const frames = await framesIn(master);
  // Works out for the middle of every output frame which recording and frame belong there, and
  // keeps those that differ. Output second 5.013 lies in the third shot, 1 s after its start at
  // 4.013, so it should show master second 21.4.
  const misses = frames.flatMap((seen, frame) => {
    const outputSec = (frame + 0.5) / fps;
    const index = starts.findLastIndex((at) => at <= outputSec);
    const { start, camera } = SHOTS[index]!;
    const sec = start + outputSec - starts[index]! + MASTER_STARTS_SEC;
    // Recordings 2 and 3 are the two files of the nudged camera, so both move by the nudge.
    const secIn = (recording: number) =>
      recordedAt(shoot.recordings[recording]!, sec) + (recording >= 2 ? nudgeSec : 0);
    // The third camera offers its two files in turn and then the wide camera, which is what the
    // master must show in the gap.
    const planned = (camera === 2 ? [2, 3, 0] : [camera]).find(
      (one) => secIn(one) >= 0 && secIn(one) < shoot.recordings[one]!.seconds,
    )!;
    // One frame of difference is allowed, as the frame rates of recording and master need not line
    // up.
    const isRight =
      seen.recording === planned &&
      Math.abs(seen.frame + 0.5 - secIn(planned) * shoot.recordings[planned]!.fps) <= 1;
    return isRight ? [] : [{ frame, seen, planned, sec: secIn(planned) }];
  });
  expect(misses).toEqual([]);
  expect(frames.length).toBe(Math.round((starts.at(-1)! + 17) * fps));
  expect(Math.abs(audio!.durationSec - frames.length / fps)).toBeLessThan(0.025);

  const hear = async (path: string) =>
    listen(await probeSource(path, ffmpeg), join(runs.folder, `${basename(path)}.raw`), {
      ffmpeg,
      signal,
      onSec() {},
    });
  // From the fourth shot on, master time runs unbroken from 37 to 60 s, which is 23 of the 30.6 s
  // of output and gives one steady offset. That shot begins at 7.613 s in the output, so the match
  // should lie at 29.387 s.
  const match = matchSound(await hear(master), await hear(rig[0]![0]!));
  expect(Math.abs(match!.atZero - (37 - starts[3]!))).toBeLessThan(8 / SYNC_RATE);
}, 600_000);

test('the master is saved while it is fresh', async () => {
  const saved = join(runs.outputDir, 'Episode.MP4');
  // Leaving out one shot makes the job differ from the one rendered in the test before, so that
  // master is not handed out for it.
  expect(await ask('multicamExportMaster', jobOf({ shots: SHOTS.slice(1) }), saved)).toBe('stale');
  expect(await ask('multicamExportMaster', jobOf({ shots: SHOTS }), saved)).toBe('copied');
  expect(readFileSync(saved).equals(readFileSync(master))).toBe(true);
});

test('a render that is refused, cancelled or finds the disk full keeps the last master', async () => {
  const shots = SHOTS.slice(0, 2);
  // The analysis so far was made with `fastCut`, which is not enough for the slow zoom.
  expect(await endOf(render({ slowZoom: true }))).toMatch(
    /^render: the slow zoom needs the cameras analysed in full/,
  );
  await (await render({}, 'render')).reaches('render');
  await expect.poll(scratch, PATIENT).toEqual([]);
  const full = await render({ shots });
  // Each write to `/dev/full` fails as if the disk had no space. The link must be in place before
  // the engine creates its part file, as `symlinkSync` throws when the name is taken.
  symlinkSync('/dev/full', inWorkFolder('master.part.mp4'));
  expect(await endOf(full)).toMatch(/^render: Not enough disk space/);
  await expect.poll(scratch, PATIENT).toEqual([]);
  expect(await ask('multicamMasterFresh', jobOf({ shots: SHOTS }))).toBe(true);
}, 600_000);

test('a full analysis that is cancelled keeps the last cut; finished, it brings previews and the slow zoom', async () => {
  const before = planText();
  // The undefined values switch off the two shortcuts that `jobOf` sets. Cameras 0 and 1 are
  // listed as `proxyless`, so only the third gets a preview.
  const inFull = { fastCut: undefined, deferPreviews: undefined, proxyless: [0, 1], slowZoom: true };
  await expectRefunded(await analyse(inFull, 'activity'));
  expect(planText()).toBe(before);

  expect(await endOf(recut(inFull))).toBe('done');
  const { cameras, sampled, masterAudioCamera } = await analysis();
  // `sampled` is read but not expected, so it has to be undefined after a full analysis. The sound
  // camera picked earlier must outlast the new cut.
  expect({ sampled, masterAudioCamera, previews: cameras.map(({ proxyPath }) => !!proxyPath) }).toEqual({
    masterAudioCamera: 'cam1',
    previews: [false, false, true],
  });
  // On the camera's own clock, where its second file begins at 36.735 s.
  const preview = await framesIn(cameras[2]!.proxyPath!);
  // At 30 frames a second, frame 1200 is second 40, which is 3.265 s into the second file and so
  // its frame 98. Frame 900 falls into the gap between the files and reads as 0 and 0.
  expect([30, 900, 1200].map((frame) => preview[frame])).toEqual([
    { recording: 2, frame: 30 },
    { recording: 0, frame: 0 },
    { recording: 3, frame: 98 },
  ]);
  // The same zoom was refused before the full analysis.
  expect(await endOf(render({ slowZoom: true, shots: SHOTS.slice(0, 2) }))).toBe('done');
}, 900_000);

test('changed footage is told, and the plan and the master stay', async () => {
  const [plan, { mtimeMs }] = [planText(), statSync(master)];
  // Only the file's times change, not its content, and that is enough for the saved analysis to be
  // turned down.
  utimesSync(rig[1]![0]!, 1000, 1000);
  expect(await ask('multicamReadAnalysis', rig)).toBeNull();
  expect(await endOf(render({}))).toMatch(/^render: "anna.mp4" has changed since it was read/);
  rmSync(rig[1]![0]!);
  // With the file gone the call itself is rejected, so there is no run whose endings could be
  // read.
  await expect(analyse()).rejects.toThrow('multicam inputs must be local video files');
  expect([planText(), existsSync(master) && statSync(master).mtimeMs]).toEqual([plan, mtimeMs]);
});
