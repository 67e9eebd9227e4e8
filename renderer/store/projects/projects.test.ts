import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { setCut } from '../../../shared/cuts/wordEdits.ts';
import type { ProjectWriteResult } from '../../../shared/records/projectFile.ts';
import { EMPTY_EDITS } from '../../../shared/records/words.ts';
import { fileOf, withValue } from '../../../tests/drivers/records/projectDrafts.ts';
import { flushAll } from '../../lib/flush/flushRegistry.ts';
import { createMediaTable } from '../../lib/projects/mediaTable.ts';
import { fileText, projectWriteKey } from '../../lib/projects/projectDraft.ts';
import { undoIn } from '../../lib/undo/undoRouter.ts';
import { useAuth } from '../account/useAuth.ts';
import { installEditorUndo } from '../editor/editorUndo.ts';
import { editProject } from '../editor/editProject.ts';
import { useEditor } from '../editor/useEditor.ts';
import { useRender } from '../exports/useRender.ts';
import { bulkProject } from '../folder/bulkProject.ts';
import { useBulk } from '../folder/useBulk.ts';
import { usePreview } from '../previews/usePreview.ts';
import { addToQueue } from '../queue/addVideos.ts';
import { removeVideo } from '../queue/removeVideo.ts';
import { settleEditExport, trackExport } from '../runs/paidTranscripts.ts';
import { dismissToast, getToast, showToast } from '../shell/toast.ts';
import { type ConfirmAnswer, useConfirm } from '../shell/useConfirm.ts';
import { beginOverlayGesture, installOverlayUndo } from '../stage/overlayEdits.ts';
import { releaseNow } from './bindings.ts';
import { openPath, run } from './fileCommands.ts';
import { installProjectAdapter, installProjects } from './installProjects.ts';
import { mayCloseWindow } from './replaceWork.ts';
import { bindingOf } from './useProject.ts';

const editor = useEditor.getState;
const opened = (change: object = {}) => ({
  ok: true,
  handle: 'opened',
  name: 'Old',
  project: fileOf('edit'),
  ownerMatches: true,
  relPaths: {},
  ...change,
});
const signIn = (id: string) => useAuth.setState({ user: { id, email: `${id}@example.com`, name: id } });

let sizes: Record<string, number>;
let host: ReturnType<typeof fakeHost>;
/** What the user answers to the next questions, and what they were asked. */
let answers: ConfirmAnswer[];
let asked: string[];

const fakeHost = () => ({
  log() {},
  projectActive: vi.fn(),
  projectSaveAs: vi.fn(async (): Promise<unknown> => ({ ok: true, handle: 'saved', name: 'Talk' })),
  projectWrite: vi.fn(async (_handle: string, _text: string): Promise<ProjectWriteResult> => ({ ok: true })),
  projectOpenPath: vi.fn(async (): Promise<unknown> => opened()),
  probeDuration: async () => 4,
  projectLocate: vi.fn(async (): Promise<string | null> => null),
  mediaStat: async (paths: string[]) =>
    paths.map((path) => ({ exists: path in sizes, size: sizes[path] ?? 0 })),
});

beforeAll(() => {
  installEditorUndo();
  installProjects();
  installProjectAdapter('edit', editProject);
  useConfirm.subscribe(({ req, answer }) => {
    if (!req) return;
    asked.push(`${req.title} ${req.body}`);
    answer(answers.shift() ?? false);
  });
});

beforeEach(async () => {
  vi.useFakeTimers();
  [host, sizes, answers, asked] = [fakeHost(), { '/videos/talk.mp4': 5 }, [], []];
  vi.stubGlobal('window', { lumvex: host });
  signIn('ann');
  editor().clearQueue();
  editor().setMode('edit');
  dismissToast();
  addClip();
  await run({ kind: 'save' });
});
afterEach(() => vi.useRealTimers());

const addClip = (name = 'a.mp4') => editor().addClip({ path: `/videos/${name}`, name, durationSec: 4 });
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const written = () => host.projectWrite.mock.calls.map(([, text]) => JSON.parse(text));
const names = () => editor().queue.map(({ name }) => name);

test('changes are written once after a pause or at a flush; playing and selecting are none', async () => {
  editor().setPlayhead(1);
  await pass(5000);
  addClip('b.mp4');
  await pass(1500);
  editor().setCaption({ size: 41 });
  await pass(1999);
  expect(written()).toEqual([]);
  await pass(1);
  addClip('c.mp4');
  await flushAll();
  expect(written().map(({ look, media }) => [look.caption.size, media.length])).toEqual([
    [41, 2],
    [41, 3],
  ]);
});

test('what lands by itself is saved, too, but puts off no save of a change', async () => {
  const land = (title: string) => usePreview.getState().restore(editor().queue[0]!.id, { words: [], title });
  addClip('b.mp4');
  for (const title of ['One', 'Two', 'Three', 'Four']) {
    await pass(900);
    land(title);
  }
  await pass(2000);
  const saved = written().map(({ media, edit }) => [media.length, edit.previews[0].title]);
  expect(saved).toEqual([
    [2, 'Two'],
    [2, 'Four'],
  ]);
});

test('a failing save is told for as long as it fails, and tried a last time when the window closes', async () => {
  host.projectWrite.mockResolvedValue({ ok: false, reason: 'disk-full' });
  const toastAfter = async (act: () => unknown) => {
    await act();
    await pass(2000);
    return getToast();
  };
  const told = { text: "Couldn't save “Talk”. Its disk is full: free some space, or save it elsewhere." };
  const first = await toastAfter(addClip);
  expect(first).toMatchObject(told);
  // Whoever looks away for a moment would else work on for hours without a save.
  await pass(60_000);
  expect(await toastAfter(addClip)).toBe(first);
  showToast('Undid “cut 1 word”');
  expect(await toastAfter(addClip)).toMatchObject(told);
  host.projectWrite.mockResolvedValue({ ok: true });
  await flushAll();
  expect([written().length, getToast()]).toEqual([4, null]);
});

test.each<[string, () => unknown, string]>([
  ['saved elsewhere', () => run({ kind: 'saveAs' }), 'kept'],
  ['left for another project', () => openPath('/Old.tessary'), 'opened'],
])(
  'a drive that does not answer is told of, and holds up nothing once the work is %s',
  async (_, act, handle) => {
    let answer = (_result: ProjectWriteResult) => {};
    host.projectWrite.mockReturnValueOnce(
      new Promise((resolve) => {
        answer = resolve;
      }),
    );
    host.projectSaveAs.mockResolvedValue({ ok: true, handle: 'kept', name: 'Kept' });
    answers = ['alt'];
    addClip('b.mp4');
    await pass(2000);
    await pass(3000);
    void run({ kind: 'save' });
    await pass(7000);
    const told = "Couldn't save “Talk”. Its disk doesn't answer.";
    expect(getToast()?.text).toBe(told);
    showToast('Undid “cut 1 word”');
    await run({ kind: 'save' });
    expect(getToast()?.text).toBe(told);
    await act();
    editor().setCaption({ size: 43 });
    await pass(2000);
    expect(host.projectWrite.mock.lastCall?.[0]).toBe(handle);
    answer({ ok: true });
    await flushAll();
    expect(host.projectWrite.mock.calls.map(([file]) => file)).toEqual(['saved', handle]);
  },
);

test('a change whose save failed is written once more before its work is replaced', async () => {
  host.projectWrite.mockResolvedValueOnce({ ok: false, reason: 'io' });
  addClip('b.mp4');
  await pass(2000);
  releaseNow('edit', 'this');
  editor().clearQueue();
  await pass(0);
  expect(written().map(({ media }) => media.length)).toEqual([2, 2]);
});

test('a change that arrives during the last write is saved too, and nobody is told that it failed', async () => {
  host.projectWrite.mockImplementationOnce(async () => {
    addClip('c.mp4');
    return { ok: true };
  });
  addClip('b.mp4');
  await run({ kind: 'new' });
  expect([written().map(({ media }) => media.length), asked, names()]).toEqual([[2, 3], [], []]);
});

test('a partial save is repeated five times, ever later', async () => {
  host.projectWrite.mockResolvedValue({ ok: true, partial: true });
  await run({ kind: 'save' });
  const counts = [];
  for (const sec of [2, 4, 8, 16, 32, 600]) counts.push(await pass(sec * 1000).then(() => written().length));
  expect(counts).toEqual([2, 3, 4, 5, 6, 6]);
});

test.each([
  ['an emptied queue', () => editor().clearQueue()],
  ['another account', () => signIn('bob')],
  ['a new project', () => run({ kind: 'new' })],
])('%s lets go of the file without writing into it', async (_, act) => {
  await act();
  addClip('b.mp4');
  await pass(5000);
  expect([bindingOf('edit'), written(), host.projectActive.mock.lastCall]).toEqual([null, [], [null]]);
});

test('a project whose only video is removed stays open for an undo, and a removal goes with its project', async () => {
  editor().setCaption({ size: 77 });
  editor().editZooms(
    editor().queue[0]!.id,
    [{ id: 'z', start: 1, end: 2, scale: 1.2, ease: 'snap', origin: 'user' }],
    'new zoom',
  );
  const [clip] = editor().queue;
  const remove = () =>
    removeVideo('edit', editor().queue[0]!.id, { ...editor(), clips: () => editor().queue });
  remove();
  await pass(3000);
  expect([names(), bindingOf('edit')?.name]).toEqual([[], 'Talk']);
  // Changed just before the removal, and another project may be opened next.
  expect(written().map(({ media, look }) => [media.length, look.caption.size])).toEqual([[1, 77]]);
  expect([undoIn('edit'), editor().queue, editor().caption.size]).toEqual([true, [clip], 77]);
  addClip('b.mp4');
  await pass(2000);
  expect(written().at(-1)?.media).toHaveLength(2);
  remove();
  remove();
  expect(names()).toEqual([]);
  for (const left of [['b.mp4'], ['a.mp4', 'b.mp4']]) expect(undoIn('edit') && names()).toEqual(left);
  remove();
  await openPath('/Old.tessary');
  expect([getToast()?.text, undoIn('edit'), names()]).toEqual([undefined, false, ['talk.mp4']]);
});

test('what an undo takes back right after the only video was removed and restored is no longer in the file', async () => {
  const [clip] = editor().queue;
  editor().setWordEdits(clip!.id, setCut(EMPTY_EDITS, [{ text: 'um', start: 1 }], true));
  const { removeClip, restoreClip } = editor();
  removeVideo('edit', clip!.id, { removeClip, restoreClip, clips: () => editor().queue });
  expect([undoIn('edit'), undoIn('edit')]).toEqual([true, true]);
  await pass(2000);
  expect(written().map(({ edit }) => edit.queue[0].wordEdits?.cut)).toEqual([['1000|um'], undefined]);
});

test('a video that comes into an emptied project is other work, and takes nothing from its file', async () => {
  const { removeClip, restoreClip, queue } = editor();
  removeVideo('edit', queue[0]!.id, { removeClip, restoreClip, clips: () => editor().queue });
  await addToQueue(['/videos/b.mp4']);
  await pass(3000);
  expect([names(), bindingOf('edit'), written()]).toEqual([['b.mp4'], null, []]);
  expect(getToast()?.text).toBe('“Talk” is saved and closed: what you added isn’t in it.');
  expect([undoIn('edit'), names()]).toEqual([true, ['a.mp4', 'b.mp4']]);
});

test('a mode with a file keeps its own look, and the others share one', async () => {
  const sizeIn = (mode: 'edit' | 'bulk' | 'clips') => {
    editor().setMode(mode);
    return editor().caption.size;
  };
  const shared = editor().caption.size;
  editor().setCaption({ size: 101 });
  expect(sizeIn('clips')).toBe(shared);
  editor().setCaption({ size: 22 });
  await pass(2000);
  expect([sizeIn('bulk'), sizeIn('edit'), sizeIn('clips')]).toEqual([22, 101, 22]);
  expect(written().map(({ look }) => look.caption.size)).toEqual([101]);
});

test("undo never writes a caption's old place into another project's look", async () => {
  installOverlayUndo();
  const { position } = editor().caption;
  const moveCaption = () => {
    const drag = beginOverlayGesture('caption');
    drag.move({ cx: 0.3, cy: 0.3 });
    drag.end();
  };
  moveCaption();
  editor().setMode('clips');
  expect(undoIn('clips')).toBe(false);
  editor().setMode('edit');
  expect([undoIn('edit'), editor().caption.position]).toEqual([true, position]);
  moveCaption();
  await openPath('/p/Old.tessary');
  expect([bindingOf('edit')?.name, undoIn('edit')]).toEqual(['Old', false]);
});

test("another account's project opens with its words unpaid, and isn't written by opening it", async () => {
  host.projectOpenPath.mockResolvedValue(opened({ ownerMatches: false }));
  await openPath('/Old.tessary');
  expect(getToast()?.text).toMatch(/^This project was saved with another account\..* when you export\.$/);
  const preview = usePreview.getState().byClip[editor().selectedClipId!];
  expect([names(), preview?.paid, preview?.verbatim]).toEqual([['talk.mp4'], undefined, true]);
  await flushAll();
  expect([bindingOf('edit')?.name, written()]).toEqual(['Old', []]);
});

test('an export pays for their words once, also when the project was closed before it had ended', async () => {
  host.projectOpenPath.mockImplementation(async () => structuredClone(opened({ ownerMatches: false })));
  await openPath('/Old.tessary');
  const [clip] = editor().queue;
  const paid = () => usePreview.getState().byClip[editor().selectedClipId!]?.paid;
  trackExport('run-1', clip!, false);
  editor().clearQueue();
  settleEditExport({ type: 'done', runId: 'run-1', outputs: [] });
  await openPath('/Old.tessary');
  expect(paid()).toEqual(clip!.trim);
  editor().clearQueue();
  signIn('bob');
  await openPath('/Old.tessary');
  expect(paid()).toBeUndefined();
});

test('a project that was saved before its video was heard opens with it on the stage', async () => {
  const project = withValue(fileOf('edit'), 'edit.previews.0', null);
  host.projectOpenPath.mockResolvedValue(opened({ project }));
  await openPath('/Old.tessary');
  expect(editor().selectedClipId).toBe(editor().queue[0]!.id);
});

test('one located video finds its siblings; one of another size is taken only when the user says so', async () => {
  const project = fileOf('edit');
  project.media = ['talk', 'b', 'c'].map((name, at) => ({
    ...project.media[0]!,
    id: `m${at + 1}`,
    name: `${name}.mp4`,
    path: `/gone/${name}.mp4`,
    size: 5,
  }));
  sizes = { '/new/talk.mp4': 6, '/new/b.mp4': 5, '/new/c.mp4': 5 };
  host.projectOpenPath.mockResolvedValue(opened({ project }));
  host.projectLocate.mockResolvedValueOnce(null).mockResolvedValue('/new/talk.mp4');
  answers = [true, true, 'alt'];
  await openPath('/Old.tessary');
  const question = "3 videos used by this project weren't found";
  const request = 'Find “talk.mp4”. The others are looked for in the same folder.';
  expect(asked).toEqual([
    `${question} ${request}`,
    `${question} ${request}`,
    `${question} “talk.mp4” isn't the same size as the video this project used. ${request}`,
  ]);
  expect(editor().queue[0]?.path).toBe('/new/talk.mp4');
});

test('of two missing videos with one name the question tells which is wanted', async () => {
  const project = fileOf('edit');
  project.media = ['a', 'b'].map((card) => ({
    ...project.media[0]!,
    id: card === 'a' ? 'm1' : card,
    name: 'C0001.MP4',
    path: `/gone/${card}/C0001.MP4`,
  }));
  host.projectOpenPath.mockResolvedValue(opened({ project }));
  await openPath('/Old.tessary');
  expect(asked).toEqual([expect.stringMatching(/ same folder\. It was in “\/gone\/a”\.$/)]);
});

test.each([
  ['at once', true, ['/videos/talk.mp4']],
  // The file would become this account's, and its owner would pay for the transcript again.
  ['with the first change in one of another account', false, []],
])('where a video was found is written into its project %s', async (_, ownerMatches, paths) => {
  const project = fileOf('edit');
  project.media[0]!.path = '/gone/talk.mp4';
  host.projectOpenPath.mockResolvedValue(opened({ project, ownerMatches }));
  host.projectLocate.mockResolvedValue('/videos/talk.mp4');
  answers = [true];
  await openPath('/Old.tessary');
  await pass(2000);
  expect(written().map(({ media }) => media[0].path)).toEqual(paths);
});

test.each<[string, () => unknown, string | undefined]>([
  ['the user looks for no video', () => (sizes = {}), undefined],
  [
    'the file is newer',
    () => host.projectOpenPath.mockResolvedValue({ ok: false, reason: 'newer-section' }),
    'Made by a newer Tessary — update to open it',
  ],
  [
    'it is a Street project',
    () => host.projectOpenPath.mockResolvedValue(opened({ project: fileOf('street') })),
    "This project was made in Street interview, which this version doesn't include.",
  ],
  [
    'an export runs',
    () => useRender.setState({ status: 'running' }),
    'An Edit export is running. Wait for it to finish or cancel it before opening a project.',
  ],
  [
    'its work can not be applied',
    () => vi.spyOn(editProject, 'apply').mockRejectedValueOnce(new Error('no')),
    "Couldn't open the project.",
  ],
])('when %s, what was open stays, with its file and its look', async (_, prepare, told) => {
  editor().setCaption({ size: 77 });
  prepare();
  await openPath('/Old.tessary');
  useRender.setState({ status: 'idle' });
  expect([getToast()?.text, names(), bindingOf('edit')?.handle, editor().caption.size]).toEqual([
    told,
    ['a.mp4'],
    'saved',
    77,
  ]);
});

test.each<[ConfirmAnswer, unknown, string[]]>([
  [false, null, ['b.mp4']],
  ['alt', null, ['talk.mp4']],
  [true, null, ['b.mp4']],
  [true, { ok: true, handle: 'kept', name: 'Kept' }, ['talk.mp4']],
])('unsaved work is replaced only when it is saved or given up (%j, %j)', async (answer, saved, left) => {
  await run({ kind: 'new' });
  addClip('b.mp4');
  answers = [answer];
  host.projectSaveAs.mockResolvedValue(saved);
  await openPath('/Old.tessary');
  expect([asked, names()]).toEqual([
    ["Keep what's open? What's open in Edit isn't saved in a project file."],
    left,
  ]);
});

test.each<[string, () => unknown, string | undefined]>([
  ['nothing is lost', () => {}, undefined],
  [
    'no project holds the work',
    () => run({ kind: 'new' }).then(() => addClip()),
    "What's open in Edit isn't saved in a project file.",
  ],
  [
    'the last save failed',
    () => {
      host.projectWrite.mockResolvedValue({ ok: false, reason: 'disk-full' });
      addClip();
    },
    "Its latest changes couldn't be saved to “Talk”.",
  ],
  [
    'an export runs in the background',
    () => useRender.setState({ exporting: true }),
    "Closing the window stops the Edit export. What isn't finished isn't charged.",
  ],
])('closing the window when %s', async (_, prepare, told) => {
  await prepare();
  await pass(2000);
  answers = [false, true];
  expect(await mayCloseWindow()).toBe(told ? false : null);
  // Saved elsewhere, or given up.
  expect(await mayCloseWindow()).toBe(told ? true : null);
  useRender.setState({ exporting: false });
  expect(asked).toEqual(told ? Array(2).fill(`Keep what's open? ${told}`) : []);
});

test('the window stays open when two modes were saved to one file, which holds only the second', async () => {
  installProjectAdapter('bulk', bulkProject);
  await run({ kind: 'new' });
  addClip();
  useBulk.getState().addClips([{ path: '/videos/a.mp4', name: 'a.mp4', durationSec: 4 }], '/out');
  let saves = 0;
  host.projectSaveAs.mockImplementation(async () => ({ ok: true, handle: `${++saves}`, name: 'a' }));
  host.projectWrite.mockImplementation(async (handle) =>
    handle === `${saves}` ? { ok: true } : { ok: false, reason: 'gone' },
  );
  answers = [true];
  expect([await mayCloseWindow(), saves]).toEqual([false, 2]);
  expect(getToast()?.text).toBe("Couldn't save “a”. It may have been moved.");
  useBulk.getState().reset();
});

test('while a command runs, another is dropped and a dropped project waits', async () => {
  const saving = run({ kind: 'saveAs' });
  await Promise.all([run({ kind: 'new' }), openPath('/Old.tessary')]);
  expect(names()).toEqual(['a.mp4']);
  await saving;
  await pass(0);
  expect(names()).toEqual(['talk.mp4']);
});

test('a video keeps its id, and the time of saving is no change', () => {
  const media = createMediaTable([
    ['/a', 'm1'],
    ['/b', 'm7'],
  ]);
  expect(['/c', '/b', '/c'].map((path) => media.add(path))).toEqual(['m8', 'm7', 'm8']);
  const draftAt = (updatedAt: string) => ({
    ...fileOf('edit'),
    clips: { project: { words: ['$&'], createdAt: 'then', updatedAt, source: { mediaId: 'm1' } } },
  });
  const key = projectWriteKey(draftAt('now'));
  expect([projectWriteKey(draftAt('later')), fileText(draftAt('now'), key)]).toEqual([
    key,
    JSON.stringify(draftAt('now')),
  ]);
});
