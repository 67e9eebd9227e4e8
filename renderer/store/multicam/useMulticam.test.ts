/*
 * Drives the real multicam store against a host and a backend in memory, and checks what a user
 * would see and pay. Each test starts with three cameras, a balance of 100 tokens and a fake
 * clock. Actions on the store start runs on the host, emit() plays the engine's answers back, and
 * settle() lets the resulting work finish before anything is expected. The first group follows
 * reserved and released tokens through a ledger; the second begins with a plan on screen and
 * covers styles, mixes, sound, undo and episodes.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { setCut } from '../../../shared/cuts/wordEdits.ts';
import { appError } from '../../../shared/errors/appError.ts';
import {
  MULTICAM_LONGER_THAN_QUOTED,
  MULTICAM_ORDER_MOVED,
  MULTICAM_ORDER_UNKNOWN,
  PLAN_UNREADABLE_IO,
  RECUT_PLAN_UNREADABLE,
  SLOW_ZOOM_NEEDS_FULL,
} from '../../../shared/multicam/messages.ts';
import type { EngineEvent } from '../../../shared/records/engineEvent.ts';
import type { MulticamAnalysis, MulticamJob } from '../../../shared/records/multicam.ts';
import { EMPTY_EDITS } from '../../../shared/records/words.ts';
import { api } from '../../lib/api/api.ts';
import { flushAll } from '../../lib/flush/flushRegistry.ts';
import { replacedFiles } from '../../lib/media/fileVersionOf.ts';
import { NO_MIX } from '../../lib/multicam/mix/mix.ts';
import * as texts from '../../lib/multicam/runs/runTexts.ts';
import { createMediaTable } from '../../lib/projects/mediaTable.ts';
import { sameSlices } from '../../lib/projects/projectAdapter.ts';
import { redoIn, undoIn } from '../../lib/undo/undoRouter.ts';
import { useAuth } from '../account/useAuth.ts';
import { dismissToast, getToast } from '../shell/toast.ts';
import { useConfirm } from '../shell/useConfirm.ts';
import { multicamProject } from './multicamProject.ts';
import { heardIndex } from './multicamState.ts';
import {
  askForSoundCamera,
  askToAddCameras,
  askToAddFiles,
  askToRemoveCamera,
  takeFirstCameras,
} from './rigQuestions.ts';
import { startCutMove } from './trackGestures.ts';
import { installMulticamStore, reportMulticamFailure, setMulticamHooks, useMulticam } from './useMulticam.ts';

const store = useMulticam.getState;
/**
 * Even an advance of 0 ms lets pending promises go on, which the store's unawaited work needs
 * before its results can be expected.
 */
const settle = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

/**
 * Built from the store at the moment of the call, so a plan read after a change has the new
 * cameras and the new pace. By default camera 0 is shown from 0 to 10 seconds and camera 1 from 10
 * to 20, which many expected numbers below rest on. A change replaces whole fields.
 */
const planOf = (change: Partial<MulticamAnalysis> = {}): MulticamAnalysis => ({
  cameras: store().cameras.map((path, index) => ({
    ...{ id: `cam${index}`, path, role: 'closeup' as const },
    ...{ offsetSec: 0, syncConfidence: 1, proxyPath: null },
  })),
  masterAudioCamera: 'cam0',
  masterSpan: { start: 0, end: 20 },
  shots: [0, 1].map((camera) => ({ start: camera * 10, end: camera * 10 + 10, camera, reason: 'auto' })),
  words: [],
  stages: { arbitrate: true },
  cut: { pace: store().cutPace, wideFrequency: 'normal', reactions: false, wideIndex: null },
  ...change,
});

/** A host and a backend in memory. Every file is a minute long, and a minute costs ten tokens. */
function createHost() {
  // Counted across analyses and renders alike, so two runs of one test never share an id and a
  // late event can be told from a current one.
  let runs = 0;
  let savedMix: unknown;
  const start = async (_job: MulticamJob, _options?: unknown) => `run-${++runs}`;
  // The transcript counts as saved while a plan is on screen. That makes a re-cut free, whereas a
  // change of cameras that clears the plan makes the next analysis cost tokens again, unless a
  // test overrides the answer.
  const bridge = {
    log() {},
    probeDuration: vi.fn(async (_path: string) => 60),
    clipsProbeStream: vi.fn(async () => ({ ext: 'mp4', vcodec: 'h264', acodec: 'aac' })),
    getSessionToken: vi.fn(async () => 'session'),
    multicamEngineOrder: vi.fn(async () => store().cameras),
    multicamHasTranscript: vi.fn(async () => !!store().analysis),
    multicamRecutCheck: vi.fn(async () => 'cut'),
    multicamReadAnalysis: vi.fn(async (): Promise<MulticamAnalysis | null> => planOf()),
    multicamNudgeOffset: async () => null,
    // The new sound camera is named by its place in the rig: 'c' is cam2 among a, b and c, but
    // cam1 once 'a' has gone.
    multicamSetAudioCamera: async (_rig: unknown, lead: string) => ({
      ok: true,
      analysis: { ...store().analysis!, masterAudioCamera: `cam${store().cameras.indexOf(lead)}` },
    }),
    multicamMeasure: vi.fn(async (): Promise<number | null> => null),
    multicamMeasureStop: async () => {},
    multicamAnalyze: vi.fn(start),
    multicamRender: vi.fn(start),
    multicamOutputPath: async () => '/work/master.mp4',
    multicamMasterFresh: async () => false,
    multicamEpisodeCopy: vi.fn(async () => '/episodes/one.mp4'),
    multicamMix: async () => savedMix,
    multicamSaveMix: vi.fn(async (mix: unknown) => {
      // Cloned, so that later edits in the store can't reach into what counts as written to disk.
      savedMix = structuredClone(mix);
    }),
    cancelRender: vi.fn(async () => {}),
    runEnding: async () => null,
  };
  // Both globals get the same object, so a call is counted by the same mock whichever of them it
  // came through.
  vi.stubGlobal('window', { lumvex: bridge, lumvexExtras: bridge });
  // Tokens are followed by job id: a run that gives everything back leaves the same ids in
  // released as in reserved.
  const ledger = { reserved: [] as string[], released: [] as string[], stages: [] as (string | undefined)[] };
  vi.spyOn(api, 'baseUrl', 'get').mockReturnValue('http://backend');
  // Answers with the balance a test has set, so a refresh of the account doesn't change it.
  vi.spyOn(api, 'me').mockImplementation(async () => ({ balance: useAuth.getState().balance }));
  // Six seconds cost one token, rounded up: 60 seconds cost 10, 120 cost 20, 149.2 cost 25 and 180
  // cost 30.
  const estimate = vi.spyOn(api, 'estimate').mockImplementation(async (job) => ({
    totalTokens: Math.ceil(job.durationSec! / 6),
  }));
  const startJob = vi.spyOn(api, 'startJob').mockImplementation(async () => {
    ledger.reserved.push(crypto.randomUUID());
    return { jobId: ledger.reserved.at(-1)! };
  });
  vi.spyOn(api, 'releaseJob').mockImplementation(async (jobId, stage) => {
    ledger.released.push(jobId);
    ledger.stages.push(stage);
    return { refunded: 10 };
  });
  // The spread copies references to the same mocks, so a test that changes host.multicamAnalyze
  // changes what the store calls.
  return { ...bridge, estimate, startJob, ledger };
}

let host: ReturnType<typeof createHost>;
let uninstall: () => void;
const openInClips = vi.fn(async () => null);

/**
 * The id is the current run's unless a test passes one, as it must for an event of a run that the
 * store has already let go. onEvent returns before its work is done, hence the settle.
 */
async function emit(event: object, runId = store().runId): Promise<void> {
  store().onEvent({ runId, ...event } as EngineEvent);
  await settle();
}
const fail = (stage: string, message: string) => emit({ type: 'error', stage, message });
const finish = () => emit({ type: 'done', outputs: ['/work/master.mp4'] });

beforeEach(() => {
  // The clock is faked before the store is installed, so that timers it starts are under the
  // test's control from the beginning.
  vi.useFakeTimers();
  host = createHost();
  uninstall = installMulticamStore();
  setMulticamHooks({ openInClips });
  useAuth.setState({ balance: 100 });
  // Comes last because the store may ask the bridge about new cameras, which needs the stubbed
  // window in place.
  store().setCameras(['a', 'b', 'c']);
});

afterEach(() => {
  store().reset();
  uninstall();
  dismissToast();
  // This mock is created once for the whole file, so its calls have to be cleared or the counts of
  // the next test would include them.
  openInClips.mockClear();
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

describe('tokens', () => {
  // The number is how many reservations exist when the cameras change: none up to the estimate,
  // one from startJob on.
  test.each([
    ['multicamEngineOrder', 0],
    ['multicamHasTranscript', 0],
    ['probeDuration', 0],
    ['clipsProbeStream', 0],
    ['estimate', 0],
    ['startJob', 1],
    ['getSessionToken', 1],
    ['multicamAnalyze', 1],
  ] as const)(
    'a rig that changes during %s starts nothing and keeps no token',
    async (step, reservations) => {
      const asked = vi.mocked(host[step] as (...args: unknown[]) => Promise<unknown>);
      const answer = asked.getMockImplementation()!;
      // The real answer is still given, but the rig is swapped before the caller receives it. The
      // store therefore goes on with a valid answer for cameras it no longer has.
      asked.mockImplementationOnce((...args) =>
        answer(...args).finally(() => store().setCameras(['x', 'y'])),
      );
      await store().runAnalyze({ shownCost: 10 });
      expect(store()).toMatchObject({ runId: null, status: 'idle', launching: false, error: null });
      expect(host.ledger.reserved).toHaveLength(reservations);
      // Equal lists mean that each reservation was released once, not merely that something was.
      expect(host.ledger.released).toEqual(host.ledger.reserved);
      // Only the multicamAnalyze row gets as far as a run on the host, and that one run has to be
      // stopped; in the other rows both counts are 0.
      expect(host.cancelRender).toHaveBeenCalledTimes(host.multicamAnalyze.mock.calls.length);
    },
  );

  // The three ways in which a paid run ends before its plan: by the user, by a change of the rig
  // and by the engine itself.
  test.each([
    ['a cancel', () => store().cancelRun(), { status: 'idle', error: null }],
    ['another camera', () => store().addCameras(['d']), { status: 'idle', error: null }],
    [
      'a dead engine',
      () => fail('multicam', 'It died.'),
      { status: 'error', error: 'It died.', refunded: 10 },
    ],
  ])('%s hands the tokens back once', async (_, end, state) => {
    await store().runAnalyze({ shownCost: 10 });
    // Kept now, because the store forgets the id as soon as the run ends.
    const { runId } = store();
    await end();
    // A killed engine still reports its end. By then the id belongs to no run, so the event must
    // neither show an error nor release the job a second time.
    await emit({ type: 'error', stage: 'cancelled', message: 'Killed.' }, runId);
    expect(store()).toMatchObject({ ...state, runId: null, jobId: null });
    expect(host.ledger.released).toEqual([host.ledger.reserved[0]]);
  });

  test('a cancelled analysis whose transcript was saved is finished for free', async () => {
    await store().runAnalyze({ shownCost: 10 });
    // The saved transcript is what makes the rest free; the default answer would be false here, as
    // no plan is on screen.
    host.multicamHasTranscript.mockResolvedValue(true);
    store().cancelRun();
    await store().refreshOffer();
    expect(store().offer?.cost).toBe(0);
    await store().runAnalyze({ shownCost: 0 });
    // The single reservation is the one of the cancelled run: finishing the work added none.
    expect([store().status, host.ledger.reserved.length]).toEqual(['analyzing', 1]);
  });

  // The actual cost is 10, or 0 where the transcript is saved. A shown price that differs stops
  // the press in either direction, even when the run has become cheaper.
  test.each([
    ['a price that rose', { shownCost: 9 }, false, texts.PRICE_CHANGED],
    ['a run shown as free', { shownCost: 0 }, false, texts.PRICE_CHANGED],
    ['a run that became free', { shownCost: 10 }, true, texts.PRICE_CHANGED],
    ['a retry that names no price', { freeOnly: true }, false, texts.NEEDS_PAID_ANALYSIS],
  ])('%s reserves nothing', async (_, options, isSaved, error) => {
    host.multicamHasTranscript.mockResolvedValue(isSaved);
    await store().runAnalyze(options);
    expect([store().error, store().runId, host.ledger.reserved]).toEqual([error, null, []]);
  });

  // These failures come after the reservation, so it has to be given back. The stage sent along
  // tells a launch called off because of its files from an engine that didn't start.
  test.each([
    [MULTICAM_ORDER_MOVED, 'cancelled', { error: texts.PRICE_CHANGED, quoteVersion: 1 }],
    [MULTICAM_ORDER_UNKNOWN, 'cancelled', { error: PLAN_UNREADABLE_IO }],
    ['No engine.', 'spawn', { error: 'No engine.' }],
  ])('a launch that fails with "%s" hands them back as "%s"', async (why, stage, state) => {
    host.multicamAnalyze.mockRejectedValue(new Error(why));
    // The launch rejects instead of setting the error itself, so the test passes the failure on to
    // the reporter as a caller would.
    await store().runAnalyze({ shownCost: 10 }).catch(reportMulticamFailure);
    expect(store()).toMatchObject(state);
    expect(host.ledger.stages).toEqual([stage]);
  });

  test('too few tokens for an analysis are named, without a button that could not help', async () => {
    host.startJob.mockRejectedValue(appError('LMX-API-2001', { status: 402 }));
    await store().runAnalyze({ shownCost: 10 });
    expect(store()).toMatchObject({
      error: 'Not enough tokens left for this analysis. Buy more to carry on.',
      failedStage: 'quote',
    });
  });

  // Camera 1 has two files of 60 seconds, so the shoot is quoted at 120 seconds and 20 tokens. The
  // engine then finds 150 and later 180.
  test('a shoot longer than priced is carried on once, and each reservation comes back once', async () => {
    store().addCameraFiles(1, ['b2']);
    await store().runAnalyze({ shownCost: 20 });
    await fail('quote', `${MULTICAM_LONGER_THAN_QUOTED}: 150`);
    expect(store()).toMatchObject({ status: 'analyzing', notice: texts.longerThanPricedNotice(150) });
    // The run has already been carried on once, so this time it stops and offers the new price:
    // 180 / 6 = 30 tokens.
    await fail('quote', `${MULTICAM_LONGER_THAN_QUOTED}: 180`);
    expect(store()).toMatchObject({
      status: 'idle',
      notice: texts.longerThanPricedStop(180),
      offer: { cost: 30 },
    });
    // Two launches, the second with the length reported by the first; the 180 seconds start no
    // third one.
    expect(host.multicamAnalyze.mock.calls.map(([job]) => job.quotedSec)).toEqual([120, 150]);
    expect(host.ledger.released).toEqual(host.ledger.reserved);
  });

  // The measured 149.2 seconds cost 25 tokens. A balance of 25 just covers that and the run goes
  // on, while 24 is one short and the press ends as a changed price.
  test.each([
    [25, { status: 'analyzing', notice: texts.longerThanPricedNotice(150) }],
    [24, { status: 'idle', error: texts.PRICE_CHANGED }],
  ])(
    'a press waits for the measuring, and goes on at its price with a balance of %d',
    async (balance, state) => {
      useAuth.setState({ balance });
      // Holds the answer back for a second of fake time, so that the press falls into the
      // measuring.
      host.multicamMeasure.mockImplementation(
        () => new Promise((resolve) => setTimeout(resolve, 1000, 149.2)),
      );
      store().addCameraFiles(1, ['b2']);
      await store().refreshOffer();
      // Not awaited, since it can't finish until the clock has moved on; awaiting it here would
      // hang the test.
      void store().runAnalyze({ shownCost: store().offer!.cost });
      await settle();
      expect(store().measuringPress).toBe(true);
      await settle(1000);
      expect(store()).toMatchObject({ ...state, measuringPress: false, offer: { cost: 25 } });
    },
  );
});

// The refusals come back as texts to show, and null means that something was added.
test('what isn’t a video is no camera', async () => {
  const rig = store().cameras;
  const refusals = [
    takeFirstCameras(['notes.txt']),
    await askToAddCameras(['notes.txt']),
    await askToAddFiles('a', ['notes.txt']),
  ];
  expect(refusals).toEqual([
    'Drop a video file to add a camera.',
    'Drop a video file to add a camera.',
    'Drop a video file to add it to this camera.',
  ]);
  expect([store().cameras, store().extraFiles]).toEqual([rig, {}]);
  // From a mixed list the video is taken and the rest dropped without a refusal; the extension is
  // recognised in capitals too.
  expect([await askToAddCameras(['notes.txt', 'd.MOV']), store().cameras]).toEqual([null, [...rig, 'd.MOV']]);
});

describe('with a cut on screen', () => {
  // Loads the default plan from the host, so each test here begins with a cut from camera 0 to
  // camera 1 at 10 seconds.
  beforeEach(() => store().restoreAnalysis());

  // The host answers a nudge with null, which stands for a sync that wasn't written. The plan on
  // screen must then stay as it was, or it would differ from the saved one.
  test('a sync that can’t be saved says so', async () => {
    const { analysis } = store();
    await store().nudgeCamera(1, 0.1);
    expect([store().analysis, getToast()?.text]).toEqual([
      analysis,
      "The camera stays as it was: its new sync couldn't be saved.",
    ]);
  });

  test('a camera whose file another one has replaced is measured anew for the next cut', async () => {
    await settle();
    // From here on any probed file would give 30. That b and c still read 60 at the end proves
    // that only the replaced file was measured again.
    host.probeDuration.mockResolvedValue(30);
    replacedFiles.notify('a');
    store().setAnalysis(planOf());
    await settle();
    expect(store().cameraDurations).toEqual({ a: 30, b: 60, c: 60 });
  });

  test('a new style is cut once, for free, half a second after the last change', async () => {
    // Made by hand on the old plan, where the shot at 3 seconds runs from 0 to 10; the new plan
    // has a cut at 4 instead.
    store().swapSegment(3, 2);
    const shorter = [0, 4, 8].map((start) => ({ start, end: start + 4, camera: 1, reason: 'auto' }));
    const shots = [...shorter, { start: 12, end: 20, camera: 0, reason: 'auto' }];
    host.multicamReadAnalysis.mockImplementationOnce(async () => planOf({ shots }));
    store().setCutPace('slow');
    await settle(400);
    store().setCutPace('fast');
    // 899 ms after the first change, but only 499 after the second: each change starts the half
    // second again.
    await settle(499);
    expect(host.multicamAnalyze).not.toHaveBeenCalled();
    await settle(1);
    await finish();
    // Leaves time for a further re-cut, which would show up as a second call.
    await settle(5000);
    // The empty session token marks the run as one that nobody pays for.
    expect(host.multicamAnalyze.mock.calls).toMatchObject([
      [{ cutPace: 'fast', api: { sessionToken: '' } }, { recut: true }],
    ]);
    expect(store()).toMatchObject({
      quietRun: false,
      analysis: { cut: { pace: 'fast' } },
    });
    // The switch keeps the 0 to 10 seconds it was made for and doesn't shrink to the new shot that
    // ends at 4.
    expect(store().finalShots()[0]).toMatchObject({ end: 10, camera: 2 });
  });

  // The re-cut is already running when the recording starts, and its plan lands between the first
  // punch and the second.
  test('a new style that lands during a live mix leaves its switches as long as they were', async () => {
    store().setCutPace('fast');
    await settle(500);
    store().startRecording(2);
    store().punch(3, 2);
    const shots = [0, 4, 8, 12, 16].map((start) => ({ start, end: start + 4, camera: 1, reason: 'auto' }));
    host.multicamReadAnalysis.mockImplementationOnce(async () => planOf({ shots }));
    await finish();
    store().punch(14, 0);
    store().stopRecording(15);
    const switched = store()
      .finalShots()
      .filter(({ reason }) => reason === 'manual');
    // The punch at 3 lasts until 10, the end of its shot in the old plan, although the new one
    // cuts at 4. The punch at 14 lies in a new shot that ends at 16, but stopping at 15 cuts it
    // off.
    expect(switched).toMatchObject([
      { start: 3, end: 10, camera: 2 },
      { start: 14, end: 15, camera: 0 },
    ]);
    undoIn('multicam');
    undoIn('multicam');
    expect(store().overrides).toEqual([]);
  });

  // The number is how many re-cuts are launched. Only the verdict "cut" starts one, and since the
  // test emits no event for it, that run never reports an end.
  test.each([
    ['decode', 0, { error: texts.RESTYLE_NEEDS_READ, failedStage: 'restyle' }],
    ['none', 0, { error: texts.NEEDS_PAID_ANALYSIS, analysis: null }],
    ['cut', 1, { error: texts.RESTYLE_NEEDS_READ, runId: null }],
  ])(
    'a style that the host answers with "%s" and never finishes is not tried again',
    async (verdict, runs, state) => {
      host.multicamRecutCheck.mockResolvedValue(verdict);
      store().setCutPace('fast');
      // Ten minutes of fake time, enough for a silent run to be given up and for any repeated
      // attempt to show itself.
      await settle(600_000);
      expect(store()).toMatchObject({ ...state, quietRun: false });
      expect([host.multicamRecutCheck.mock.calls.length, host.multicamAnalyze.mock.calls.length]).toEqual([
        1,
        runs,
      ]);
    },
  );

  // The transcript is reported as saved, which would normally make the analysis free. The
  // unreadable plan has to outweigh that, or the offer would be 0 instead of 10.
  test('a saved analysis that the engine can’t read makes the next one a paid one', async () => {
    store().setCutPace('fast');
    await settle(500);
    await fail('recut', RECUT_PLAN_UNREADABLE);
    host.multicamHasTranscript.mockResolvedValue(true);
    await store().refreshOffer();
    expect(store()).toMatchObject({ analysis: null, offer: { cost: 10 } });
  });

  // Compares the slices before and after a punch while recording goes on, so that a project saved
  // in the middle of a live mix doesn't miss it.
  test('a project holds a live mix that is still being recorded', () => {
    store().startRecording(2);
    const before = multicamProject.slices();
    store().punch(3, 2);
    expect(sameSlices(before, multicamProject.slices())).toBe(false);
    // The override starts with the recording at 2, switches at 3 and reaches half a second past
    // the punch, to 3.5, because nothing has stopped it yet.
    expect(multicamProject.build(createMediaTable())).toMatchObject({
      mix: { overrides: [{ start: 2, end: 3.5, switches: [{ at: 3, camera: 2 }] }] },
    });
  });

  // A page change is played by flushing, uninstalling and resetting the store, and then installing
  // it again. What survives can only come from the stubbed storage or from the mix saved on the
  // host.
  test('the next page opens on the switches and the trim that no project file holds', async () => {
    const stored = new Map<string, string>();
    const storage = { getItem: (key: string) => stored.get(key), setItem: stored.set.bind(stored) };
    vi.stubGlobal('localStorage', { ...storage, removeItem: stored.delete.bind(stored) });
    const openNextPage = async () => {
      await flushAll();
      uninstall();
      store().reset();
      uninstall = installMulticamStore();
      await store().restoreAnalysis();
    };
    // The cameras from the set-up were chosen before this storage existed, so they are set once
    // more with it in place.
    store().setCameras(['a', 'b', 'c']);
    await store().restoreAnalysis();
    store().setTrim(1, 19);
    store().startRecording(2);
    store().punch(3, 2);
    // Twice: the first of them may close before its cut is back.
    await openNextPage();
    await openNextPage();
    expect(store()).toMatchObject({ trimStart: 1, trimEnd: 19 });
    // The recording was never stopped, yet its punch comes back as a finished switch of half a
    // second.
    expect(store().finalShots()[1]).toMatchObject({ start: 3, end: 3.5, camera: 2 });
    store().removeCamera(1);
    await openNextPage();
    // The smaller rig comes back, but neither the trim nor the switches made for the three cameras
    // do.
    expect(store()).toMatchObject({ cameras: ['a', 'c'], trimStart: null, overrides: [] });
    // As an earlier version left it.
    stored.set('lumvex.multicam.mix.v1', JSON.stringify({ ...NO_MIX, trimStart: 2 }));
    await openNextPage();
    expect(store().trimStart).toBe(2);
    store().setTrim(3, 19);
    await openNextPage();
    // The trim set since then wins over the 2 in the older entry.
    expect(store().trimStart).toBe(3);
  });

  // The first save fails and the second succeeds, so the warning has to appear and then go away by
  // itself once the changes are on disk.
  test('switches that no project holds and the disk has no room for count as unsaved', async () => {
    host.multicamSaveMix.mockRejectedValueOnce(new Error('ENOSPC'));
    store().swapSegment(3, 2);
    await flushAll();
    expect([getToast()?.text, multicamProject.isKept?.()]).toEqual([
      'The disk is full, so your latest changes to this shoot aren’t saved. Free some space.',
      false,
    ]);
    await flushAll();
    expect([getToast(), multicamProject.isKept?.()]).toEqual([null, true]);

    host.multicamSaveMix.mockRejectedValueOnce(new Error('ENOSPC'));
    store().swapSegment(13, 2);
    await flushAll();
    // Now a project file holds the rig, so the failed save no longer puts the changes at risk and
    // binding takes the warning down.
    setMulticamHooks({ rigHasFile: () => true });
    multicamProject.onBind?.();
    await settle();
    expect(getToast()).toBeNull();
    // The set-up passes only openInClips, so this hook is put back by hand for the tests that
    // follow.
    setMulticamHooks({ rigHasFile: () => false });
  });

  test.each([
    ['an undo', () => undoIn('multicam'), redoIn],
    ['a reset', () => store().resetMix(), undoIn],
  ])('a live mix that %s ends before it was stopped can be had back', (_, end, takeBack) => {
    // An edit from before the recording, so that ending the live mix has an earlier step in the
    // history to be told apart from.
    store().swapSegment(12, 2);
    store().startRecording(2);
    store().punch(3, 2);
    end();
    // The recording is over and camera 0 has its whole shot back, so the punch at 3 is gone.
    expect([store().recording, store().finalShots()[0]]).toMatchObject([null, { end: 10, camera: 0 }]);
    takeBack('multicam');
    expect(store().finalShots()[1]).toMatchObject({ start: 3, camera: 2 });
  });

  // The chosen camera is 'c'. It stays cam2 when another is added behind it, becomes cam1 when the
  // first one goes, and gives way to cam0 when it is removed itself.
  test.each([
    ['is added', () => store().addCameras(['d']), 'cam2'],
    ['goes', () => store().removeCamera(0), 'cam1'],
    ['goes with its sound', () => store().removeCamera(2), 'cam0'],
  ])('the sound of the chosen camera stays when another %s', async (_, change, heard) => {
    await store().setSoundCamera(2);
    change();
    await store().runAnalyze({ shownCost: 10 });
    await finish();
    // The host's plan names cam0, so any other value shows that the choice was applied again after
    // the analysis.
    expect(store().analysis?.masterAudioCamera).toBe(heard);
  });

  test('the chosen sound survives a new style during the analysis, until another is chosen', async () => {
    const heard = () => store().analysis?.masterAudioCamera;
    // Taken before the pace changes, because planOf would otherwise report the new pace for the
    // analysis that was started with the old one.
    const normal = planOf();
    await store().setSoundCamera(1);
    store().removeCamera(2);
    await store().runAnalyze({ shownCost: 10 });
    store().setCutPace('fast');
    host.multicamReadAnalysis.mockImplementationOnce(async () => planOf({ cut: normal.cut! }));
    await finish();
    // The plan that lands is still the normal cut, and it is recorded as such; this difference
    // from the chosen style is what sets off the re-cut half a second later.
    expect([heard(), store().shownCutKey]).toEqual(['cam1', expect.stringContaining('normal')]);
    await settle(500);
    await finish();
    expect([heard(), store().analysis?.cut?.pace]).toEqual(['cam1', 'fast']);

    store().addCameras(['d']);
    // No plan is on screen after the rig changed, so the choice has to be known without one.
    expect(heardIndex(store())).toBe(1);
    await store().setSoundCamera(0);
    await store().runAnalyze({ shownCost: 10 });
    await finish();
    expect(heard()).toBe('cam0');
  });

  test('a dragged cut is one undo step, and none when it ends where it began', () => {
    // The first drag comes back to 10 and must leave no undo step. The second ends at 13 and
    // leaves one, whatever the number of moves.
    for (const last of [10, 13]) {
      const drag = startCutMove(10);
      for (const to of [11, 12, last]) drag.moveTo(to);
      drag.end();
    }
    expect([store().history.past.length, store().finalShots()[0]!.end]).toEqual([1, 13]);
    undoIn('multicam');
    expect(store().overrides).toEqual([]);
  });

  // Switches and wide pick both point to 'c', index 2. They follow it to its new index where they
  // are kept; removing a camera or changing the first one drops the switches, while the wide pick
  // still follows.
  test.each([
    ['adding a camera', () => store().addCameras(['d']), [2], 2],
    ['removing one', () => store().removeCamera(1), [], 1],
    ['an order with the same first camera', () => store().reorderRig(['a', 'c', 'b']), [1], 1],
    ['an order with another first camera', () => store().reorderRig(['c', 'a', 'b']), [], 0],
  ])('after %s, switches and the wide pick follow their cameras or go', (_, change, switched, wideIndex) => {
    store().swapSegment(3, 2);
    store().setWideIndex(2);
    change();
    expect(store().overrides.map(({ switches }) => switches[0]!.camera)).toEqual(switched);
    expect(store()).toMatchObject({ wideIndex, analysis: null });
  });

  const cutWord = () => setCut(store().wordEdits, [{ text: 'one', start: 1 }], true);

  // The first camera and its files stay the same in all three cases, which is why the deleted
  // words can stay.
  test.each([
    ['a camera is added', () => store().addCameras(['d'])],
    ['another than the first is removed', () => store().removeCamera(2)],
    ['another than the first gets a second file', () => store().addCameraFiles(1, ['b2'])],
  ])('words deleted before %s stay deleted, and can be brought back', (_, change) => {
    const edits = cutWord();
    store().setWordEdits(edits);
    change();
    // Checked by reference: the edits are carried over untouched, not rebuilt.
    expect(store().wordEdits).toBe(edits);
    undoIn('multicam');
    expect(store().wordEdits).toEqual(EMPTY_EDITS);
  });

  // Each row gives the work at stake, the question that endangers it and the text that must name
  // the loss.
  test.each<[string, () => unknown, () => unknown, string]>([
    [
      'a new file of camera 1',
      () => store().setWordEdits(cutWord()),
      () => askToAddFiles('a', ['a2.mp4']),
      'Your changes to the transcript are cleared.',
    ],
    [
      'another sound camera before the analysis',
      () => [store().swapSegment(3, 2), store().addCameras(['d'])],
      () => askForSoundCamera('b'),
      'Switches you made by hand are cleared.',
    ],
    [
      'a camera that goes during a live mix',
      () => [store().startRecording(2), store().punch(3, 2)],
      () => askToRemoveCamera('b', () => {}),
      'Switches you made by hand are cleared.',
    ],
    [
      'a camera that goes while a project’s switches wait for the analysis',
      () => [store().setAnalysis(null), store().holdMix({ trimStart: 3 })],
      () => askToRemoveCamera('b', () => {}),
      'Switches you made by hand are cleared.',
    ],
  ])('%s asks before it throws work away', async (_, work, ask, body) => {
    work();
    // Just the fields that a refused question has to leave alone, including a mix that waits for
    // its analysis.
    const mixOf = ({ cameras, overrides, wordEdits, heldMix }: ReturnType<typeof store>) => ({
      cameras,
      overrides,
      wordEdits,
      heldMix,
    });
    const before = mixOf(store());
    // Not awaited yet, because the question stays open until the dialog is answered.
    const asking = ask();
    await settle();
    expect(useConfirm.getState().req?.body).toBe(body);
    useConfirm.getState().answer(false);
    await asking;
    expect(mixOf(store())).toEqual(before);
  });

  test('a project’s own controls raise no warning and no re-cut; a mix from another first camera is left out', async () => {
    // The plan on screen was cut at the normal pace, and that is the pace the store keeps, whereas
    // the slow zoom is taken from the project.
    store().applyControls({ ...store(), cutPace: 'slow', slowZoom: true });
    // Twice the half second after which a change of style made by hand would start a re-cut.
    await settle(1000);
    expect([getToast(), store().cutPace, store().slowZoom]).toEqual([null, 'normal', true]);
    expect(host.multicamRecutCheck).not.toHaveBeenCalled();
    // The second argument is the rig the mix was made for. It begins with 'b' instead of 'a', so
    // the trim is refused with a warning.
    store().holdMix({ trimStart: 3 }, ['b', 'a', 'c']);
    expect([store().trimStart, getToast()?.tone]).toEqual([null, 'warn']);
  });

  // The trim changes after the render has started, so the finished video no longer shows the cut
  // on screen and must not be handed over.
  test('an episode whose cut moved during the render goes nowhere', async () => {
    await store().makeEpisode('clips');
    store().setTrim(2, 9);
    await finish();
    expect(store()).toMatchObject({ error: texts.CUT_MOVED, masterPath: null, pendingToClips: false });
    expect(openInClips).not.toHaveBeenCalled();
  });

  test('an episode that is ready goes to Clips again without another render', async () => {
    await store().makeEpisode('clips');
    await finish();
    await store().makeEpisode('clips');
    // Two hand-overs from one render: the unchanged cut lets the second press use the video that
    // exists.
    expect([openInClips.mock.calls.length, host.multicamRender.mock.calls.length]).toEqual([2, 1]);
    // Once the copy fails, the finished video isn't relied on any longer: the press after the
    // failure starts a second render.
    host.multicamEpisodeCopy.mockRejectedValueOnce(new Error('It is gone.'));
    await store().makeEpisode('clips');
    await store().makeEpisode('clips');
    expect([store().status, host.multicamRender.mock.calls.length]).toEqual(['rendering', 2]);
  });

  test('the slow zoom has a sampled cut analysed in full first; a failed render is retried for Clips', async () => {
    store().setAnalysis(planOf({ sampled: true }));
    store().setSlowZoom(true);
    await store().makeEpisode('clips');
    // The analysis has to go without the fast cut, or its plan would be sampled again and the
    // render still couldn't start.
    expect(host.multicamAnalyze.mock.lastCall![0].fastCut).toBeUndefined();
    // The host's default plan isn't sampled, so the render that was owed starts without another
    // press.
    await finish();
    expect(store().status).toBe('rendering');
    await fail('render', 'It broke.');
    await store().retryRender();
    await finish();
    // The retry still knows that the episode was meant for Clips, and none of the runs reserved a
    // token.
    expect([openInClips.mock.calls, host.ledger.reserved]).toEqual([[['/episodes/one.mp4', []]], []]);
  });

  // The plan isn't marked as sampled here, so the store renders at once and learns of the problem
  // only from the engine's refusal.
  test('a slow zoom that the engine refuses is analysed in full once; a second refusal stands', async () => {
    const refuse = () => fail('render', SLOW_ZOOM_NEEDS_FULL);
    await store().makeEpisode('clips');
    await refuse();
    expect([store().status, host.multicamAnalyze.mock.lastCall![1]]).toEqual(['analyzing', { recut: true }]);
    await finish();
    expect(store().status).toBe('rendering');
    await refuse();
    // The render after the full analysis counts as a follow-up, so its refusal is shown instead of
    // starting the same analysis again without end.
    expect(store()).toMatchObject({ status: 'error', failedStage: 'restyle', error: SLOW_ZOOM_NEEDS_FULL });
    expect(host.multicamAnalyze).toHaveBeenCalledOnce();
  });
});
