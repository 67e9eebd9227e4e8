/*
 * Runs automatic editing on a real editor store, with the cue request and the size probe mocked.
 * Before each test a 30-second clip is added and given a transcript with one filler word and two
 * long silences. The tests then look at the clip, the undo history and the toast together, since a
 * run must change them in step.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { Cues } from '../../../shared/records/speech.ts';
import { autoEditToast } from '../../lib/autoEdit/autoEditToast.ts';
import { fetchCues } from '../../lib/cues/fetchCues.ts';
import { undoLabel } from '../../lib/undo/undoRouter.ts';
import { usePreview } from '../previews/usePreview.ts';
import { getToast, runToastAction } from '../shell/toast.ts';
import { installOverlayUndo, removeOverlay } from '../stage/overlayEdits.ts';
import { editAutoEditBlocker, runEditAutoEdit } from './autoEdit.ts';
import { installEditMode } from './editMode.ts';
import { useEditor } from './useEditor.ts';

vi.mock('../../lib/cues/fetchCues.ts');
vi.mock('../../lib/media/probeDims.ts', () => ({ probeDims: async () => undefined }));

const editor = () => useEditor.getState();
const clip = () => editor().queue[0]!;
/**
 * Words begin half a second apart and last 0.4 s: from 2, “so” is 2 to 2.4 and “um” 2.5 to 2.9.
 */
const said = (text: string, from: number) =>
  text.split(' ').map((word, i) => ({ word, start: from + i / 2, end: from + i / 2 + 0.4 }));
/**
 * The lines end at 6.4, 13.9 and 22.4, which leaves silences of 3.6 s and 6.1 s between them.
 */
const WORDS = [
  ...said('so um this is where we all began it', 2),
  ...said('and then it grew and grew some more', 10),
  ...said('until the very end came', 20),
];
/**
 * Copies the list, so that even the same words arrive as a new transcript.
 */
const hear = (words = WORDS) => usePreview.getState().restore(clip().id, { words: [...words], title: '' });
const run = () => runEditAutoEdit(clip().id);

// The clip must be added before `hear`, which files the words under its id.
beforeEach(() => {
  useEditor.setState({ ...useEditor.getInitialState(), mode: 'edit' }, true);
  installEditMode();
  installOverlayUndo();
  editor().addClip({ path: '/v/a', name: 'a', durationSec: 30 });
  hear();
  vi.mocked(fetchCues).mockResolvedValue({ falseStarts: [], moments: [] } satisfies Cues);
});

it('cuts, tightens, zooms and shows the captions again as one step, which the message takes back', async () => {
  removeOverlay('caption');
  // Taken with the caption already removed, so the undo below must hide it again as well as
  // restore the clip.
  const before = clip();
  expect(await run()).toMatchObject({ removed: 3, zooms: 1, pausesOnly: false });
  // The trim keeps 0.12 s before the first word at 2 and 0.36 s after the last one's end at 22.4.
  expect([clip().trim, editor().caption.enabled, undoLabel('edit')]).toEqual([
    { start: 1.88, end: 22.76 },
    true,
    'auto-edit',
  ]);
  runToastAction();
  expect([clip(), editor().caption.enabled]).toEqual([before, false]);
});

it('offers no Undo once that would take back a later edit', async () => {
  await run();
  editor().editZooms(clip().id, [], 'removed zoom');
  expect(getToast()).toBeNull();
});

it('comes to the same result again, and leaves ends alone that were trimmed by hand', async () => {
  await run();
  const { wordEdits, zooms, trim } = clip();
  await run();
  // Zooms are compared by their times alone, not by their ids.
  expect(clip()).toMatchObject({ wordEdits, trim, zooms: zooms!.map(({ start, end }) => ({ start, end })) });
  // Wider than the 1.88 to 22.76 that a run would choose, so a trim by hand can be told from an
  // automatic one.
  editor().writePieces(clip().id, [{ id: 'p0', start: 1, end: 25 }]);
  await run();
  expect(clip().trim).toEqual({ start: 1, end: 25 });
});

it('leaves no step, nor an Undo, where it finds nothing or the same again', async () => {
  await run();
  await run();
  expect([getToast(), editor().history.past.length]).toMatchObject([{ text: 'Nothing to remove' }, 1]);
  expect(getToast()).not.toHaveProperty('action');
  removeOverlay('caption');
  await run();
  // Nothing was cut, but the caption came back, and that alone is a step worth an Undo.
  expect(getToast()).toMatchObject({ text: 'Nothing to remove', action: { label: 'Undo' } });
  hear([{ word: 'Hello', start: 2, end: 29 }]);
  editor().clearQueue();
  editor().addClip({ path: '/v/b', name: 'b', durationSec: 30, sourceDims: { width: 100, height: 100 } });
  // One word fills the whole clip and the source is tiny, so there is nothing to cut, trim or
  // zoom.
  hear([{ word: 'Hello', start: 0, end: 30 }]);
  await run();
  expect([getToast()?.text, editor().history.past]).toEqual(['Nothing to remove', []]);
});

it('plans each piece apart, and makes no zooms for a small source', async () => {
  // The early piece holds the “um”. Both silences reach past a piece's edge, 6.4 to 10 over 8 and
  // 13.9 to 20 over 19, so only one removal is counted.
  const pieces = [
    { id: 'late', start: 19, end: 30 },
    { id: 'early', start: 0, end: 8 },
  ];
  editor().writePieces(clip().id, pieces);
  editor().setSourceDims(clip().id, { width: 1280, height: 720 });
  expect(await run()).toMatchObject({ removed: 1, zooms: 0 });
  expect(clip().pieces).toBe(pieces);
});

it('runs once at a time, and stops when the transcript changes meanwhile', async () => {
  const first = run();
  // A second run must answer null at once; if it waited for the first, 'waits' would win the race.
  expect([editAutoEditBlocker(clip(), null), await Promise.race([run(), 'waits'])]).toEqual([
    'Auto-editing…',
    null,
  ]);
  await first;
  // Takes the first run back, so that the empty history expected below speaks for the second run
  // alone.
  editor().undoEditor();

  const second = run();
  // Lands while the second run is still awaited; equal words in a new list already count as a
  // change.
  hear();
  expect([await second, getToast()?.text]).toEqual([null, 'Auto-edit stopped: the clip changed']);
  expect([editor().history.past, editAutoEditBlocker(clip(), null)]).toEqual([
    [],
    'Waiting for the transcript',
  ]);
});

it('never cuts a clip to nothing', async () => {
  // The only word is a filler as long as the clip, so cutting it would leave nothing to play.
  hear([{ word: 'um', start: 0, end: 30 }]);
  await run();
  expect([getToast()?.text, clip().wordEdits?.cut]).toEqual(['Nothing to remove', []]);
});

// Seconds from 1 up are shown whole, and smaller ones with one decimal: 2.5 gives 3 and 0.94 gives
// 0.9. A 0.96 rounds up to a plain 1, and 0.04 rounds to nothing and is left out.
it.each([
  [{ removed: 4, seconds: 2.5, zooms: 2 }, 'Removed 4 stutters and pauses (−3 s) · 2 zooms'],
  [{ removed: 1, seconds: 0.94, pausesOnly: true }, 'Removed 1 pause (−0.9 s)'],
  [{ removed: 1, seconds: 0.04, zooms: 1 }, 'Removed 1 stutter or pause · 1 zoom'],
  [{ seconds: 0.96, aiFailed: true }, "Trimmed −1 s · Couldn't check for false starts"],
])('says what it did: %j', (summary, text) => {
  expect(autoEditToast({ removed: 0, zooms: 0, aiFailed: false, pausesOnly: false, ...summary })).toBe(text);
});
