/*
 * Checks that Edit, Clips and Multicam keep their own look, framing and project file while work
 * that takes time ends behind another mode. The real stores run against a fake host whose answers
 * come after a set span of fake time, so a test can change the mode or the work between a request
 * and its answer. The stores live on from test to test: the adapters are installed once, while the
 * setup before each test makes a new host and saves two projects with different looks. A result
 * that lands in the wrong mode then shows by its colour, people count, track or file handle.
 */
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { title0 } from '../../../shared/looks/defaultLooks.ts';
import type { RenderJob } from '../../../shared/records/renderJob.ts';
import { createClipsHost } from '../../../tests/drivers/fakeHosts/clipsHost.ts';
import { highlightOf } from '../../../tests/drivers/records/highlightOf.ts';
import { fileOf, withValue } from '../../../tests/drivers/records/projectDrafts.ts';
import { flushAll } from '../../lib/flush/flushRegistry.ts';
import { undoIn } from '../../lib/undo/undoRouter.ts';
import { useAuth } from '../account/useAuth.ts';
import { installClipsMode } from '../clips/clipsMode.ts';
import { clipsProject } from '../clips/clipsProject.ts';
import { useClips } from '../clips/useClips.ts';
import { editProject } from '../editor/editProject.ts';
import { exportEditClip } from '../editor/exportEditClip.ts';
import { useEditor } from '../editor/useEditor.ts';
import { installMulticamMode } from '../multicam/multicamMode.ts';
import { multicamProject } from '../multicam/multicamProject.ts';
import { useMulticam } from '../multicam/useMulticam.ts';
import { addToQueue } from '../queue/addVideos.ts';
import { getToast, runToastAction } from '../shell/toast.ts';
import { useConfirm } from '../shell/useConfirm.ts';
import { installOverlayUndo, removeOverlay } from '../stage/overlayEdits.ts';
import { commitAutoEdit } from '../words/commitAutoEdit.ts';
import { openPath, run } from './fileCommands.ts';
import { installProjectAdapter, installProjects } from './installProjects.ts';
import { lookFor } from './modeLooks.ts';
import { bindingOf } from './useProject.ts';
import { watchFont } from './watchFont.ts';

const [editor, clips] = [useEditor.getState, useClips.getState];
/**
 * Without an argument no time goes by, but promises that are ready get to run, which brings a
 * command as far as its first real wait.
 */
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);
/**
 * Makes a host method whose answer comes only once the test has moved the fake clock on by that
 * many milliseconds.
 */
const later =
  <T>(ms: number, answer: T) =>
  () =>
    new Promise<T>((resolve) => setTimeout(resolve, ms, answer));

/**
 * Save As answers with the mode as the file's handle, so a write can be traced to its mode by its
 * first argument.
 */
const projectHost = () => ({
  projectActive: vi.fn(),
  projectSaveAs: vi.fn(async (mode: string): Promise<unknown> => ({ ok: true, handle: mode, name: mode })),
  projectWrite: vi.fn(async (_handle: string, _text: string) => ({ ok: true })),
  projectOpenPath: vi.fn(),
  mediaStat: vi.fn(async (paths: string[]) => paths.map(() => ({ exists: true, size: 0 }))),
  readFont: vi.fn(async (_file: string): Promise<unknown> => new Uint8Array()),
  ensureFont: vi.fn(async (_family: string): Promise<unknown> => Promise.reject(new Error('offline'))),
  prepareExport() {},
  freeVideoPath: async (path: string) => path,
  multicamSaveMix: async () => {},
  pickSavePath: later(1000, '/out/a.mp4'),
});
let host: ReturnType<typeof createClipsHost> & { projects: ReturnType<typeof projectHost> };

/** What the file of a mode was last written with. */
const writtenLook = (mode: string) =>
  JSON.parse(host.projects.projectWrite.mock.calls.findLast(([handle]) => handle === mode)?.[1] ?? '{}').look;
const shipped = (): RenderJob[] => host.bridge.startRender.mock.calls.map(([job]) => job);

// Installing subscribes to stores that outlast a single test. Doing it before each one would add
// further listeners, and a change would then be handled several times.
beforeAll(() => {
  createClipsHost();
  vi.stubGlobal(
    'FontFace',
    class {
      /**
       * Loading takes no time, so the delay of a font comes from the host's readFont and
       * ensureFont alone.
       */
      load = async () => {};
    },
  );
  vi.stubGlobal('document', { fonts: { add() {} } });
  installProjects();
  installClipsMode();
  installProjectAdapter('clips', clipsProject);
  installProjectAdapter('edit', editProject);
  installOverlayUndo();
});

/** Edit and Clips each have a project file: red captions and two people in the one, green and three in the other. */
beforeEach(async () => {
  vi.useFakeTimers();
  vi.restoreAllMocks();
  const bridge = createClipsHost();
  host = { ...bridge, projects: projectHost() };
  // Copied onto the bridge object itself, so that the code under test calls the very mocks that a
  // test later gives other answers through host.projects.
  Object.assign(bridge.bridge, host.projects);
  // The id stays the same for all tests: another one would count as a change of account and unbind
  // the open projects.
  useAuth.setState({ user: { id: 'ada', email: 'a@x', name: 'Ada' } });
  // Clips comes last, so a test begins in Clips unless it changes the mode itself.
  for (const mode of ['edit', 'clips'] as const) {
    editor().setMode(mode);
    if (mode === 'edit') editor().addClip({ path: '/v/a.mp4', name: 'a.mp4', durationSec: 4 });
    else {
      // Clip a gets 0 to 30 and clip d 150 to 180, all within the 200 words below, the last of
      // which ends at 199.9.
      const highlights = ['a', 'b', 'c', 'd'].map((id, i) => highlightOf(id, i * 50, i * 50 + 30));
      const words = Array.from({ length: 200 }, (_, i) => ({ text: `w${i}`, start: i, end: i + 0.9 }));
      host.records.set('/talk.mp4', { words, highlights, runSeq: 1 } as never);
      await clips().openSource('/talk.mp4');
      await pass(1000);
    }
    // Saved before the look is set, so the colours and people counts below reach the files as
    // changes to a project that is already bound.
    await run({ kind: 'save' });
    editor().setCaption({ textHex: mode === 'edit' ? '#FF0000' : '#00FF00' });
    editor().setPeopleCount(mode === 'edit' ? 2 : 3);
    await pass(1000);
  }
  // Nothing may still wait to be written when the test begins, or a late write of the setup could
  // pass for one of its own.
  await flushAll();
});
// The clock must still be fake while the work is cleared, so that timers started by it run out
// here and not in the next test.
afterEach(async () => {
  clips().reset();
  editor().clearQueue();
  await pass(1000);
  vi.useRealTimers();
});

it('a batch of Clips goes on with its own look and framing while the user is in Edit', async () => {
  clips().approveAll();
  await clips().refreshQuotes();
  await clips().exportApproved();
  await pass();
  editor().setMode('edit');
  // The runs end only after the switch, so a job that starts from here on does so while Edit's red
  // captions and two people are on screen.
  for (const id of ['run-1', 'run-2']) host.send(id, { type: 'done', outputs: ['/out/a.mp4'] });
  await pass();
  expect(shipped().map(({ captions, maxPeople }) => [captions.textHex, maxPeople])).toEqual(
    Array(4).fill(['#00FF00', 3]),
  );
});

it('going to Edit and back frames nothing anew; another choice of people in Clips does', async () => {
  const framed = host.bridge.previewReframe.mock.calls.length;
  for (const mode of ['edit', 'clips'] as const) {
    editor().setMode(mode);
    await pass(1000);
  }
  // The framing store returns early for a ready clip asked for with the same people count and
  // punch key. Going from three people to four makes the two requests differ, hence the one
  // further call below.
  expect(host.bridge.previewReframe).toHaveBeenCalledTimes(framed);
  editor().setPeopleCount(4);
  await pass(1000);
  expect(host.bridge.previewReframe).toHaveBeenCalledTimes(framed + 1);
});

it('what ends behind another mode shows the captions of its own, saves them, and is undone there', async () => {
  removeOverlay('caption');
  editor().setMode('edit');
  // Captions are now off in both modes, so whichever mode gets them back can be told apart.
  removeOverlay('caption');
  editor().setMode('clips');
  const summary = { removed: 1, seconds: 1, zooms: 0, aiFailed: false, pausesOnly: false };
  // Auto-edit ends for Edit while Clips is on screen: Edit's captions must come back on, and those
  // of Clips must stay off.
  commitAutoEdit('edit', summary, () => editor().editZooms(editor().queue[0]!.id, [], 'removed zoom'));
  const shown = () => (['edit', 'clips'] as const).map((mode) => lookFor(mode).look.caption.enabled);
  expect(shown()).toEqual([true, false]);
  await pass(2000);
  expect(writtenLook('edit').caption.enabled).toBe(true);
  undoIn('edit');
  expect(shown()).toEqual([false, false]);
});

it('“Undo” of a removed overlay brings it back where it was removed', () => {
  removeOverlay('caption');
  editor().setMode('edit');
  // Edit's captions are off as well, so an undo that went to the mode on screen would give false
  // and true instead of true and false.
  editor().setCaption({ enabled: false });
  expect(getToast()?.text).toBe('Captions removed');
  runToastAction();
  expect([lookFor('clips').look.caption.enabled, editor().caption.enabled]).toEqual([true, false]);
});

it('a style loses music and fonts that aren’t here, also when the mode changes before that is known', async () => {
  // The music is found missing after 100 ms and the font arrives after 500 ms. No time passes
  // before the mode changes, so both answers come while Edit is up.
  host.projects.mediaStat.mockImplementation(later(100, [{ exists: false, size: 0 }]));
  host.projects.readFont.mockImplementation(async () => Promise.reject(new Error('no such file')));
  host.projects.ensureFont.mockImplementation(
    later(500, { fontName: 'Lora', file: '/here/lora.ttf', dataBase64: '' }),
  );
  const style = editor().snapshot();
  const caption = { ...style.caption, fontFamily: 'Lora', fontFile: '/there/lora.ttf' };
  editor().applyPresetConfig({ ...style, caption, music: { track: '/gone.mp3', volume: 0.1 } });
  // Set after the style but before its font arrives: the late font may replace the file, not the
  // size.
  editor().setCaption({ size: 41 });
  editor().setMode('edit');
  // Gives Edit a track of its own, which would be lost if the missing music were taken from the
  // mode on screen.
  editor().setMusicTrack('/edit.mp3');
  await pass(1000);
  const { music, caption: own } = lookFor('clips').look;
  expect([music, own.fontFile, own.size]).toEqual([null, '/here/lora.ttf', 41]);
  expect([editor().music?.track, editor().caption.fontFile]).toEqual(['/edit.mp3', undefined]);
});

// A row holds whether the late font is still wanted, the name of the case, and what happens
// between the request and the arrival. Only a new choice for the same text element, be it a font,
// a request or a style, makes the font unwanted.
it.each<[boolean, string, () => void]>([
  [true, 'the mode changed and came back', () => editor().setMode('edit')],
  [true, 'its size changed', () => editor().setSize('caption', 50)],
  [true, 'the title got another font', () => editor().setFont('title', 'bebas')],
  [false, 'another font was chosen', () => editor().setFont('caption', 'bebas')],
  [false, 'another web font was asked for', () => void watchFont('clips', { el: 'caption', field: 'font' })],
  [
    false,
    'a style with the old font was applied',
    () => editor().applyPresetConfig({ ...editor().snapshot(), style: 'Calm' }),
  ],
])('a web font that comes late is taken (%s) when %s', (isTaken, _, meanwhile) => {
  const isWanted = watchFont('clips', { el: 'caption', field: 'font' });
  meanwhile();
  expect(isWanted()).toBe(isTaken);
});

it('what is edited while an opened project’s font is being fetched is saved', async () => {
  editor().setMode('edit');
  const project = fileOf('edit');
  project.look.caption = { ...project.look.caption, fontFamily: 'Lora', fontFile: '/gone.ttf' };
  host.projects.readFont.mockImplementation(async () => Promise.reject(new Error('no such file')));
  host.projects.ensureFont.mockImplementation(
    later(8000, { fontName: 'Lora', file: '/here/lora.ttf', dataBase64: '' }),
  );
  host.projects.projectOpenPath.mockResolvedValue({
    ...{ ok: true, handle: 'old', name: 'Old', ownerMatches: true, relPaths: {} },
    project,
  });
  // Not awaited yet: the open needs fake time to go on, and awaiting it here would hang the test.
  const opening = openPath('/Old.tessary');
  await pass(3000);
  expect(getToast()?.text).toBe('Opening “Old”…');
  // The first project is still bound at this point, so its file must end up with two videos, while
  // the queue then shows the single one of the opened project.
  editor().addClip({ path: '/v/b.mp4', name: 'b.mp4', durationSec: 4 });
  await pass(6000);
  await opening;
  const saved = JSON.parse(host.projects.projectWrite.mock.calls.findLast(([to]) => to === 'edit')![1]);
  expect([saved.media.length, editor().queue.length, bindingOf('edit')?.name]).toEqual([2, 1, 'Old']);
  // Opening alone writes nothing to the opened file. This change causes the write in which the
  // fetched font can be seen.
  editor().addClip({ path: '/v/c.mp4', name: 'c.mp4', durationSec: 4 });
  await flushAll();
  expect(writtenLook('old').caption.fontFile).toBe('/here/lora.ttf');
});

it('“Save As” never binds the file to a recording that came in while its dialog was open', async () => {
  host.projects.projectSaveAs.mockImplementation(later(1000, { ok: true, handle: 'new', name: 'New' }));
  const saving = run({ kind: 'saveAs' });
  await pass();
  // The recording changes after the dialog has opened and before it answers, which takes 1000 ms.
  void clips().openSource('/episode.mp4');
  await pass(1000);
  await saving;
  // A change that autosave would write to the new file if the mode had been bound to it by
  // mistake.
  clips().setNiche('cooking');
  await flushAll();
  expect([clips().sourcePath, bindingOf('clips')]).toEqual(['/episode.mp4', null]);
  expect(host.projects.projectWrite.mock.calls.some(([to]) => to === 'new')).toBe(false);
});

it('“Save As” never binds the file to other cameras either', async () => {
  installMulticamMode();
  installProjectAdapter('multicam', multicamProject);
  const { setCameras, reset } = useMulticam.getState();
  editor().setMode('multicam');
  setCameras(['/a.mp4', '/b.mp4']);
  host.projects.projectSaveAs.mockImplementation(later(1000, { ok: true, handle: 'new', name: 'New' }));
  const saving = run({ kind: 'saveAs' });
  await pass();
  setCameras(['/c.mp4', '/d.mp4']);
  await pass(1000);
  await saving;
  expect(bindingOf('multicam')).toBeNull();
  // The cleanup after each test covers only Clips and Edit, so the cameras have to be cleared
  // here.
  reset();
});

it('an older project of a recording never goes over newer work without a question', async () => {
  const project = withValue(fileOf('clips', '/talk.mp4'), 'clips.project.words', []);
  clips().setHighlightTitle('a', 'Newer');
  // The project was saved before its recording was heard: the next search would be paid for again without these.
  useClips.setState({ words: [{ text: 'paid', start: 0, end: 1 }] });
  await flushAll();
  await clips().openSource('/other.mp4');
  host.projects.projectOpenPath.mockResolvedValue({
    ...{ ok: true, handle: 'old', name: 'Old', ownerMatches: true, relPaths: {} },
    project,
  });
  const titles = [];
  // The first question gets the same answer in each round; only the answer to the second differs.
  // False leaves the other recording open, true keeps the newer title, and alt takes the project's
  // older one.
  for (const answer of [false, true, 'alt'] as const) {
    const opening = openPath('/Old.tessary');
    await pass(1000);
    expect(useConfirm.getState().req?.title).toBe("Keep what's open?");
    useConfirm.getState().answer('alt');
    await pass(1000);
    expect(useConfirm.getState().req?.title).toBe('Keep your newer work?');
    useConfirm.getState().answer(answer);
    await pass(1000);
    await opening;
    const { sourcePath, highlights, words } = clips();
    titles.push([sourcePath, highlights[0]?.title, words[0]?.text]);
    // Goes back to the other recording, so that the next round starts from the same place. After
    // false it is still open.
    if (answer) await clips().openSource('/other.mp4');
  }
  // Even the older project ends up with the paid words, because its own list of words is empty.
  expect(titles).toEqual([
    ['/other.mp4', undefined, undefined],
    ['/talk.mp4', 'Newer', 'paid'],
    ['/talk.mp4', 'h1', 'paid'],
  ]);
});

it('videos that are still being read don’t land in a new project', async () => {
  editor().setMode('edit');
  host.bridge.probeDuration.mockImplementation(later(500, 5));
  void addToQueue(['/v/1.mp4', '/v/2.mp4']);
  await run({ kind: 'new' });
  // Long enough for both videos to be read, even one after the other at 500 ms each.
  await pass(2000);
  expect(editor().queue).toEqual([]);
});

it('a clip that brings the app’s own words as its title is exported without them', async () => {
  editor().setMode('edit');
  editor().setText('title', title0().text);
  // The save dialog takes 1000 ms, so the export can be awaited only after the clock has moved on.
  const exporting = exportEditClip();
  await pass(1000);
  await exporting;
  expect(shipped()).toMatchObject([{ title: { mode: 'ai', text: '' }, watermark: null }]);
});

it('an export keeps the look that was on screen, whatever mode comes up behind its save dialog', async () => {
  editor().setMode('edit');
  editor().setMusicTrack('/edit.mp3');
  const exporting = exportEditClip();
  // Brings the export as far as its save dialog before the mode changes. From then on, Clips'
  // green captions are on screen, but the job must carry Edit's red ones and its track.
  await pass();
  editor().setMode('clips');
  await pass(1000);
  await exporting;
  expect(shipped()).toMatchObject([{ captions: { textHex: '#FF0000' }, music: { track: '/edit.mp3' } }]);
});
