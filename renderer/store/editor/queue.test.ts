/*
 * Checks the editor's queue: which clip is selected after clips come and go, what a removed clip
 * leaves behind, and which changes the store announces. Clips are added through the store itself,
 * and their ids serve the later calls. The clock is faked because the previews of a removed clip
 * are forgotten only after a delay.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { frozen } from '../../../tests/drivers/records/frozen.ts';
import { usePreview } from '../previews/usePreview.ts';
import { useEditor } from './useEditor.ts';

const editor = () => useEditor.getState();
const names = () => editor().queue.map(({ name }) => name);
/**
 * Answers the ids in the order of the names. The first clip added to an empty queue becomes the
 * selected one, which several tests build on.
 */
const add = (...added: string[]) =>
  added.map((name) => editor().addClip(frozen({ path: `/v/${name}`, name, durationSec: 60 })));
const preview = { words: [{ word: 'hello', start: 0, end: 1 }], title: 'Hello' };

beforeEach(() => {
  vi.useFakeTimers();
  useEditor.setState(useEditor.getInitialState(), true);
});
afterEach(() => vi.useRealTimers());

describe('removing a clip', () => {
  // The numbers are places in the queue before the removal: the one removed, the one selected, and
  // the one selected afterwards. With 2 removed and selected, nothing follows it, so the selection
  // falls back to 1.
  it.each([
    ['the middle one', 1, 1, 2],
    ['the last one', 2, 2, 1],
    ['one that is not selected', 0, 2, 2],
  ])('%s leaves a neighbour selected', (_, removed, selected, next) => {
    const ids = add('a', 'b', 'c');
    editor().selectClip(ids[selected]!);
    // Written after the selection, so that whatever selecting does to these fields can't disturb
    // the comparison.
    useEditor.setState({ playhead: 5, playing: true, selectedPieceId: 'p' });
    editor().removeClip(ids[removed]!);
    expect(editor().selectedClipId).toBe(ids[next]);
    const stays = { playhead: 5, playing: true, selectedPieceId: 'p' };
    expect(editor()).toMatchObject(
      removed === selected ? { playhead: 0, playing: false, selectedPieceId: null } : stays,
    );
  });

  it('can be taken back: the same record, its place, and its previews while the message offers it', () => {
    const [a, b] = add('a', 'b');
    usePreview.getState().restore(b!, preview);
    const clip = editor().queue[1]!;
    editor().removeClip(b!);
    vi.advanceTimersByTime(6000);
    editor().restoreClip(clip, 1);
    // The clip is back already, so this second call must not add it twice or move it to the front.
    editor().restoreClip(clip, 0);
    // Long past the delay: restoring the clip has to call off the forgetting of its previews, not
    // merely come before it.
    vi.advanceTimersByTime(60_000);
    expect(editor().queue[1]).toBe(clip);
    expect(editor().selectedClipId).toBe(a);
    expect(usePreview.getState().byClip[b!]?.title).toBe('Hello');

    editor().removeClip(b!);
    vi.advanceTimersByTime(6500);
    expect(usePreview.getState().byClip).not.toHaveProperty(b!);
    // A place below zero counts as the front, so b now stands before a.
    editor().restoreClip(clip, -4);
    expect(names()).toEqual(['b', 'a']);
  });

  it('leaves nothing selected when it was the only one', () => {
    const [only] = add('a');
    const clip = editor().queue[0]!;
    editor().removeClip(only!);
    expect(editor().selectedClipId).toBeNull();
    editor().restoreClip(clip, 9);
    expect(editor().selectedClipId).toBe(only);
  });
});

it('opens a project’s queue on its first clip with a transcript, and drops broken pieces', () => {
  // With a length of 60 seconds, the first piece is cut from -3–20 to 0–20, and the second lies
  // wholly behind the end and is dropped.
  const pieces = [
    { id: 'x', start: -3, end: 20 },
    { id: 'y', start: 70, end: 80 },
  ];
  const clip = (name: string) => ({ path: `/v/${name}`, name, durationSec: 60 });
  const saved = { ...clip('a'), id: 'clip-1-old', pieces };
  // Only the second clip has a preview, so it is selected although it isn't the first. The saved
  // id is replaced by a new one.
  const [a, b] = editor().restoreQueue([saved, clip('a')], [null, preview]);
  expect(a).not.toBe(b);
  expect(editor().queue[0]).toMatchObject({ id: a, status: 'draft', trim: { start: 0, end: 20 } });
  expect(editor().queue[0]?.pieces).toHaveLength(1);
  expect(editor().selectedClipId).toBe(b);

  // A clip that is already selected stays so, even when the added one brings a transcript.
  editor().restoreQueue([clip('c')], [preview]);
  expect(editor().selectedClipId).toBe(b);

  editor().clearQueue();
  expect(editor()).toMatchObject({ queue: [], selectedClipId: null });
  expect(usePreview.getState().byClip).toEqual({});
});

it('keeps of a replaced video neither the length nor the framing that Clips gave it', () => {
  const [a] = add('a');
  useEditor.setState({
    queue: [{ ...editor().queue[0]!, keepAspect: true, reframeTimeline: {} as never }],
  });
  editor().renewClip(a!, 90, { width: 640, height: 360 });
  expect(editor().queue[0]).toMatchObject({ sourceDurationSec: 90, sourceDims: { width: 640 } });
  expect(editor().queue[0]!.reframeTimeline).toBeUndefined();
});

it('marks a clip whose export is finished, and no other', () => {
  const [, b] = add('a', 'b');
  const { queue } = editor();
  editor().markRendered(b!);
  expect(editor().queue.map(({ status }) => status)).toEqual(['draft', 'rendered']);
  // The other clip must remain the same object, so that whoever compares by reference sees no
  // change in it.
  expect(editor().queue[0]).toBe(queue[0]);
});

describe('a title', () => {
  it('belongs to the selected clip in Edit, and to everything else outside', () => {
    const [a, b] = add('a', 'b');
    editor().setText('title', 'Shared');
    editor().setMode('edit');
    editor().commitTitleEdit('Own', 'Shared');
    // The text equals the one that was shown, so nothing is stored and the clip keeps "Own".
    editor().commitTitleEdit('Shown already', 'Shown already');
    expect(editor().titleFor(a!)).toEqual({ ...editor().title, text: 'Own', mode: 'user' });
    expect(editor().titleFor(b!)).toBe(editor().title);
    expect(editor().title.text).toBe('Shared');
  });
});

it('tells nobody of a change that changes nothing', () => {
  add('a');
  editor().selectStage('title');
  // Listening starts after the first `selectStage`, so that only the repeated one is heard. Plain
  // zustand would announce even an empty patch, since it merges it into a new object.
  const heard = vi.fn();
  const stop = useEditor.subscribe(heard);
  editor().selectStage('title');
  editor().setMode(editor().mode);
  editor().setPosition('title', editor().title.position);
  editor().writeWordEdits('gone', { overrides: {}, hidden: [], cut: [], cutGaps: [] });
  // There is no music yet, so there is no volume to change.
  editor().setMusicVolume(0.3);
  stop();
  expect(heard).not.toHaveBeenCalled();
});

it('tells of a clip that is picked again: its stage then tries anew what had failed', () => {
  // As the only clip it is selected already, so just the counter can tell of the second pick.
  const [a] = add('a');
  const before = editor().selections;
  editor().selectClip(a!);
  expect(editor().selections).toBe(before + 1);
});
