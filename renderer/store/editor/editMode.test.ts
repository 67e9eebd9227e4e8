/*
 * Checks what Edit gives to the shared mode actions: playback, keys and piece target. Each test
 * has one 60 s clip with two pieces, so times on the timeline differ from times in the source. The
 * stage's video element is a plain object whose `currentTime` the tests choose.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { EMPTY_EDITS } from '../../../shared/records/words.ts';
import { modeActions, scrubPauses, transportFor } from '../../lib/modes/modeActions.ts';
import { resetPieces } from '../../lib/pieces/pieceTarget.ts';
import { setVideoEl } from '../../lib/player/videoElements.ts';
import { usePreview } from '../previews/usePreview.ts';
import { editPlayback, installEditMode } from './editMode.ts';
import { editPieceTarget } from './pieceTarget.ts';
import { useEditor } from './useEditor.ts';

const editor = () => useEditor.getState();
const show = (currentTime: number) => setVideoEl('edit', { currentTime } as HTMLVideoElement);
const transport = () => transportFor('edit');

let id = '';
beforeEach(() => {
  useEditor.setState(useEditor.getInitialState(), true);
  // The element is held outside the editor store, so resetting the store would leave the one from
  // the test before.
  setVideoEl('edit', null);
  installEditMode();
  id = editor().addClip({ path: '/v/a', name: 'a', durationSec: 60 });
  // Pieces play in list order, not source order: `late` fills 0 to 10 s of the timeline and
  // `early` 10 to 30 s.
  editor().writePieces(id, [
    { id: 'late', start: 40, end: 50 },
    { id: 'early', start: 0, end: 20 },
  ]);
});

describe('playback', () => {
  // Source 45 lies 5 s into `late`, so the live time is 5. Source 19.99 in `early` would be 29.99
  // but counts as the end, 30. Source 39.9 is before `late` starts, so the playhead's 2 stands.
  it.each([
    ['inside its piece', 2, 45, 5],
    ['a hair before the end of the last piece', 25, 19.99, 30],
    ['outside its piece', 2, 39.9, 2],
  ])('tells the time of a picture %s', (_, playhead, element, live) => {
    editor().setPlayhead(playhead);
    expect(transport().liveTime()).toBe(playhead);
    show(element);
    expect(transport().liveTime()).toBeCloseTo(live, 6);
    expect(transport().currentTime()).toBe(playhead);
  });

  it('leaves cut words out, and keeps its spans while only other things change', () => {
    const spans = editPlayback.spans();
    editor().setMode('edit');
    editor().setText('title', 'New');
    // The same array must come back, since neither the mode nor a title changes what plays.
    expect(editPlayback.spans()).toBe(spans);
    expect(transport().duration()).toBe(30);

    const words = ['so', 'yes', 'then'].map((word, i) => ({ word, start: 2 + i * 4, end: 5 + i * 4 }));
    usePreview.getState().restore(id, { words, title: '' });
    // The key joins the start in milliseconds and the word: `yes` starts at 6 s. It lasts 3 s
    // inside `early`, so about 27 of the 30 s remain.
    editor().setWordEdits(id, { ...EMPTY_EDITS, cut: ['6000|yes'] });
    expect(transport().duration()).toBeLessThan(28);
    editor().clearQueue();
    expect([transport().duration(), editPlayback.spans()]).toEqual([0, []]);
  });

  it('tells of every move, and once of each start and stop', () => {
    const [tick, change, element] = [vi.fn(), vi.fn(), vi.fn()];
    const stops = [
      transport().onTick(tick),
      modeActions('edit').subscribePlaying(change),
      transport().onElementChange(element),
    ];
    transport().seek(3);
    transport().play();
    // Playing already, so the second call tells nobody: one start and one stop make two changes.
    transport().play();
    transport().pause();
    show(1);
    // After unsubscribing, the seek to 4 and the removed element must reach no listener.
    for (const stop of stops) stop();
    transport().seek(4);
    setVideoEl('edit', null);
    expect(tick.mock.calls).toEqual([[3]]);
    expect(change).toHaveBeenCalledTimes(2);
    expect(element).toHaveBeenCalledTimes(1);
  });

  it('pauses for a scrub where clips are cut', () => {
    expect((['edit', 'bulk', 'clips', 'street', 'multicam'] as const).filter(scrubPauses)).toEqual([
      'edit',
      'bulk',
    ]);
  });
});

describe('the keys of Edit', () => {
  const keys = () => modeActions('edit').keys();

  it('split what is seen, or say why not', () => {
    // A split here would leave a first part of 0.3 s, under the 0.5 s minimum. At 4 s the parts
    // are 4 and 6 s, which makes three pieces.
    editor().setPlayhead(0.3);
    expect(keys().pieceSplit?.split()).toBe(false);
    expect(keys().pieceSplit?.refusalReason()).toBe('Both parts must be at least 0.5 s');
    editor().setPlayhead(4);
    expect(keys().pieceSplit?.split()).toBe(true);
    expect(editor().queue[0]?.pieces).toHaveLength(3);
  });

  it('deselect a piece only where there are several', () => {
    editor().selectPiece('early');
    expect(keys().piece?.selected).toBe(true);
    keys().piece?.clear();
    expect(editor().selectedPieceId).toBeNull();
    editor().writePieces(id, [{ id: 'only', start: 5, end: 20 }]);
    editor().selectPiece('only');
    // A lone piece doesn't count as selected for the keys, even though the store holds its id.
    expect(keys().piece?.selected).toBe(false);
  });

  it('pass without a clip, and without knowing its length', () => {
    editor().clearQueue();
    expect(keys()).toEqual({});
    // A duration of 0 means the length isn't known yet, so no split is offered.
    editor().addClip({ path: '/v/b', name: 'b', durationSec: 0 });
    expect(keys().pieceSplit).toBeNull();
  });
});

describe('the pieces of a clip', () => {
  it('go back to the whole clip while the frame on screen stays', () => {
    // Timeline 12 is 2 s into `early`, which starts at source 0. In the whole clip that frame sits
    // at 2, so the playhead moves there. A second reset finds nothing to do and adds no step.
    editor().setPlayhead(12);
    expect(resetPieces(editPieceTarget(id), transport())).toBe(true);
    expect(editor()).toMatchObject({ playhead: 2, queue: [{ trim: undefined, pieces: undefined }] });
    const { history } = editor();
    expect(resetPieces(editPieceTarget(id), transport())).toBe(false);
    expect(editor().history).toBe(history);
  });

  it('are none once the clip is gone', () => {
    // Made before the clip is removed, so the target must look the clip up at each call and answer
    // with empty values.
    const target = editPieceTarget(id);
    editor().selectPiece('early');
    editor().removeClip(id);
    expect([target.pieces(), target.source(), target.selected()]).toEqual([
      [],
      { minSec: 0, maxSec: 0, cuts: [] },
      null,
    ]);
  });
});
