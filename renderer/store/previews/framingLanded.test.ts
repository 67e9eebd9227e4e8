/*
 * Runs exports against a fake host whose framing answers stay pending until a test releases them,
 * on a fake clock. A test presses export first, lets the clock run, then answers and reads which
 * crop positions reached `startRender`. That order matters: the clips and editor exports have to
 * hold back while a framing is pending, ask again when it was dropped, and stay cancellable
 * meanwhile. The stores live as long as the module, so the hooks around each test empty them.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { centreCropTimeline } from '../../../shared/framing/wholeShot.ts';
import type { ReframeTimeline } from '../../../shared/records/framing.ts';
import { createClipsHost } from '../../../tests/drivers/fakeHosts/clipsHost.ts';
import { highlightOf } from '../../../tests/drivers/records/highlightOf.ts';
import { zoomOf } from '../../../tests/drivers/records/zoomOf.ts';
import { clipsReframeKey } from '../../lib/framing/layoutKeys.ts';
import { writeProfileNow } from '../account/useAuth.ts';
import { askExportLanes } from '../clips/exportLanes.ts';
import { useClips } from '../clips/useClips.ts';
import { exportEditClip } from '../editor/exportEditClip.ts';
import { useEditor } from '../editor/useEditor.ts';
import { useRender } from '../exports/useRender.ts';
import { useLayoutDoc } from '../framing/useLayoutDoc.ts';
import { usePreview } from './usePreview.ts';
import { useReframe } from './useReframe.ts';

/**
 * Default x of an answered crop. The lengthened clip gets 1100 in its second round, so the shipped
 * number tells which answer was used.
 */
const FACE_X = 1200;
/**
 * One word a second over the 30 seconds of the clips: w5 runs from 5 to 5.9, inside the zoom's 5
 * to 8.
 */
const words = Array.from({ length: 30 }, (_, i) => ({ text: `w${i}`, start: i, end: i + 0.9 }));
const zooms = [zoomOf(5, 8)];

/**
 * The same words in the shape the previews use, with `word` in place of `text`.
 */
const heard = words.map(({ text, ...span }) => ({ word: text, ...span }));

let host: ReturnType<typeof createClipsHost>;
/** Of the framings that the engine is making. */
let answers: ((answer: unknown) => void)[];

/**
 * Runs the promises that are waiting as well as the timers. One second outlasts the 500 ms that
 * the captions take below.
 */
const idle = () => vi.advanceTimersByTimeAsync(1000);
/**
 * One x per segment, from its first crop's first keyframe; undefined for a job without a timeline.
 */
const crops = (job: { reframeTimeline?: ReframeTimeline | null } | undefined) =>
  job?.reframeTimeline?.segments.map((segment) => segment.crops[0]!.keyframes[0]!.x);
/**
 * One entry per started render, so an empty list means that nothing was rendered.
 */
const shipped = () => host.bridge.startRender.mock.calls.map(([job]) => crops(job));

function followed(x = FACE_X): ReframeTimeline {
  const { segments, ...frame } = centreCropTimeline(1920, 1080, 30);
  const [segment] = segments;
  const [crop] = segment!.crops;
  return {
    ...frame,
    segments: [{ ...segment!, crops: [{ ...crop!, keyframes: [{ t: 0, x, y: 0 }] }] }],
  };
}

/**
 * The list isn't emptied here. A promise that has settled ignores a second answer, so a later call
 * reaches just the requests made since.
 */
function answerAll(x?: number): void {
  for (const answer of answers) answer(followed(x));
}

beforeEach(async () => {
  vi.useFakeTimers();
  vi.restoreAllMocks();
  answers = [];
  host = createClipsHost();
  host.bridge.previewReframe.mockImplementation(() => new Promise((answer) => answers.push(answer as never)));
  Object.assign(host.bridge, {
    pickSavePath: async () => '/out/a.mp4',
    prepareExport() {},
    freeVideoPath: async (path: string) => path,
  });
  // A framing left by the test before would count as already there, and nothing would be asked.
  useReframe.setState({ byClip: {} });
  await askExportLanes();
});
afterEach(() => {
  useClips.getState().reset();
  useEditor.getState().clearQueue();
  vi.useRealTimers();
});

/** Asks as the stage does, and presses "Export" before the engine has answered. */
const EXPORTS = {
  // `exportApproved` is awaited although no framing has been answered, so it has to return before
  // its renders start.
  async Clips() {
    const highlights = [highlightOf('a', 0, 30, { zooms, status: 'approved' })];
    host.records.set('/talk.mp4', { words, highlights, runSeq: 1 } as never);
    const clips = useClips.getState;
    await clips().openSource('/talk.mp4');
    await clips().refreshQuotes();
    await clips().exportApproved();
    return { key: clipsReframeKey('/talk.mp4', 'a'), cancel: clips().cancelExports };
  },
  // The framing and the export are left running: neither can end before `answerAll`, and awaiting
  // them here would hang the test.
  async Edit() {
    const editor = useEditor.getState;
    const id = editor().addClip({ path: '/v/a.mp4', name: 'a.mp4', durationSec: 30 });
    editor().editZooms(id, zooms, 'new zoom');
    usePreview.getState().restore(id, { words: heard, title: '' });
    void useReframe.getState().generate(id, '/v/a.mp4', heard);
    void exportEditClip();
    return { key: id, cancel: useRender.getState().cancel };
  },
};

it.each(Object.entries(EXPORTS))(
  'an early export in %s waits for the framing under its zooms',
  async (_, press) => {
    await press();
    await idle();
    // Nothing may be reserved while the framing is pending, so a wait that is given up costs
    // nothing.
    expect(host.ledger.reserved).toEqual([]);
    answerAll();
    await idle();
    // Asks for one segment at 1200 and allows others, since the zoom may split the timeline.
    expect(shipped()).toEqual([expect.arrayContaining([FACE_X])]);
  },
);

it.each(Object.entries(EXPORTS))(
  'in %s it asks again for a framing that another click has dropped, and can be cancelled',
  async (_, press) => {
    const { key, cancel } = await press();
    await idle();
    // Forgets the first request, so that the count below is of new ones alone.
    answers = [];
    useReframe.getState().clear(key);
    await idle();
    expect(answers.length).toBe(1);
    // The cancel comes before the answer: a framing that lands afterwards must neither reserve nor
    // render.
    cancel();
    answerAll();
    await idle();
    expect([shipped(), host.ledger.reserved]).toEqual([[], []]);
  },
);

// The first answer, 1200, frames the 20-second clip. Stretched to 30 seconds it needs a new
// framing and ships 1100, unless the layout was placed by hand, which keeps 1200.
it.each([
  ['waits for the framing of its new stretch', false, FACE_X - 100],
  ['ships what was placed by hand', true, FACE_X],
])('a clip that was just lengthened %s', async (_, isPlaced, x) => {
  const highlights = [highlightOf('a', 0, 20, { status: 'approved' })];
  host.records.set('/talk.mp4', { words, highlights, runSeq: 1 } as never);
  const clips = useClips.getState;
  await clips().openSource('/talk.mp4');
  await clips().refreshQuotes();
  void clips().ensureLayoutDraft('a');
  answerAll();
  await idle();
  // An update that changes nothing is enough to mark the layout as placed by hand.
  if (isPlaced) useLayoutDoc.getState().update(clipsReframeKey('/talk.mp4', 'a'), (doc) => doc);
  clips().setBounds('a', 0, 30, 'start', null);
  await clips().exportApproved();
  await idle();
  answerAll(FACE_X - 100);
  await idle();
  expect(shipped()).toEqual([[x]]);
});

it('an export that is pressed before the captions have come waits for them too, and ships them', async () => {
  // Previews are refused to an account without `canUseAi`.
  writeProfileNow({ user: { id: 'ada', email: 'a@x', name: 'Ada' }, canUseAi: true });
  const previewCaptions = () =>
    new Promise((resolve) => setTimeout(resolve, 500, { words: heard, title: 'Hi' }));
  Object.assign(host.bridge, { previewCaptions });
  const id = useEditor.getState().addClip({ path: '/v/b.mp4', name: 'b.mp4', durationSec: 30 });
  useEditor.getState().editZooms(id, zooms, 'new zoom');
  void usePreview.getState().generate(id, '/v/b.mp4', 30, 'English');
  void exportEditClip();
  await idle();
  answerAll();
  await idle();
  expect(shipped()).toEqual([expect.arrayContaining([FACE_X])]);
  // All 30 words are in the job, though they came half a second after the export was pressed.
  expect(host.bridge.startRender.mock.calls[0]![0].words).toHaveLength(words.length);
});

it('an export in the background keeps what its stage showed, also once its videos are closed', async () => {
  const { key } = await EXPORTS.Edit();
  await idle();
  useEditor.getState().clearQueue();
  // Drops the framing as soon as a session token is asked for, so the render can't rely on the
  // store still holding it.
  host.bridge.getSessionToken.mockImplementation(async () => {
    useReframe.getState().clear(key);
    return 'session';
  });
  await idle();
  answerAll();
  await idle();
  expect(shipped()).toEqual([expect.arrayContaining([FACE_X])]);
  expect(host.bridge.startRender.mock.calls[0]![0].title.mode).toBe('user');
});
