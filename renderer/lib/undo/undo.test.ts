/*
 * Checks the history functions, the router that undoes across stores, and the naming of transcript
 * changes. `storeOf` puts a small store on top of the history functions and registers it for the
 * mode 'edit': `set` pushes a step and reports it with `notePush`, and the router later calls back
 * into the store to undo, redo, fold or clear. All histories draw their sequence numbers from one
 * counter, which is how the router can tell the newest step among several stores, so the tests
 * take marks and never expect fixed numbers.
 */
import fc from 'fast-check';
import { describe, expect, test, vi } from 'vitest';
import { EMPTY_EDITS, type WordEdits } from '../../../shared/records/words.ts';
import { always } from '../../../tests/drivers/always.ts';
import { anyEditStep, anyTranscript } from '../../../tests/drivers/records/anyTranscript.ts';
import { frozen } from '../../../tests/drivers/records/frozen.ts';
import * as history from './history.ts';
import { createUndoRouter } from './undoRouter.ts';
import { wordEditLabel } from './wordEditLabel.ts';

const same = Object.is;

/** A store with one value and a history, as the router sees it. */
function storeOf<S>(router: ReturnType<typeof createUndoRouter>, id: string, value: S, keepsSteps = false) {
  let steps = history.emptyHistory<S>();
  const go = (step: history.HistoryStep<S> | null) => {
    // A null step leaves the value and the history as they were, and the answer is then false.
    if (step) [value, steps] = [step.snapshot, frozen(step.history)];
    return !!step;
  };
  const undo = () => go(history.undoHistory(steps, value));
  const redo = () => go(history.redoHistory(steps, value));
  // Looks at the top step before each move, so it stops at the first step of another group.
  // Answers false when none belonged to it.
  const repeat = (hasGroup: () => boolean, step: () => boolean) => {
    let done = false;
    while (hasGroup()) done = step();
    return done;
  };
  router.registerUndoDomain('edit', {
    id,
    getHistory: () => steps,
    undo,
    redo,
    // Answers nothing, so what `notePush` returns can't bring this store's redo list back.
    clearFuture: () => {
      steps = { ...steps, future: [] };
    },
    fold: (...action) => {
      // `foldSince` leaves one entry for the whole action. With `keepsSteps` the entries stay
      // apart and share a group, which is why `undoGroup` has to loop.
      steps = frozen((keepsSteps ? history.tagSince : history.foldSince)(steps, ...action));
    },
    // The next step to undo is the last of `past`, the next to redo the first of `future`: the
    // same ends that the router reads.
    undoGroup: (group) => repeat(() => steps.past.at(-1)?.group === group, undo),
    redoGroup: (group) => repeat(() => steps.future[0]?.group === group, redo),
  });
  return {
    get value() {
      return value;
    },
    set(next: S, label = id) {
      // The value before the change is what gets pushed, since an undo puts the snapshot back.
      const pushed = history.pushHistory(steps, value, same, label);
      value = next;
      // The same object back means that no step was added. Reporting it anyway would clear the
      // redo lists of the other stores.
      if (pushed === steps) return;
      steps = frozen(pushed);
      router.notePush('edit', id);
    },
  };
}

test('any run of edits followed by as many undos gives the first document back, and redos the last', () => {
  always(
    fc.property(
      anyTranscript,
      fc.array(fc.tuple(fc.boolean(), anyEditStep), { maxLength: 20 }),
      (transcript, edits) => {
        const router = createUndoRouter();
        const stores = ['one', 'other'].map((id) => storeOf<WordEdits>(router, id, EMPTY_EDITS));
        for (const [other, step] of edits) {
          const store = stores[Number(other)]!;
          const next = step(transcript, store.value);
          // A step may answer the very edits it was given, and then there is nothing to push.
          if (next !== store.value) store.set(next);
        }
        const last = stores.map((store) => store.value);
        // Runs until no step is left. At most 20 edits stay below the 50 steps that a history
        // keeps, so the first value is still within reach.
        while (router.undoIn('edit'));
        expect(stores.every((store) => store.value === EMPTY_EDITS)).toBe(true);
        while (router.redoIn('edit'));
        expect(stores.every((store, i) => store.value === last[i])).toBe(true);
      },
    ),
  );
});

describe('a history', () => {
  test('keeps the newest 50 steps and skips one that changes nothing', () => {
    let steps = history.emptyHistory<number>();
    // Pushes 0 to 50, which is 51 snapshots: 0 drops out and 1 becomes the oldest.
    for (let i = 0; i < 51; i++) steps = history.pushHistory(steps, i, same, 'step');
    expect([steps.past.length, steps.past[0]!.snap]).toEqual([50, 1]);
    // 50 is already the newest snapshot, so the list itself comes back.
    expect(history.pushHistory(steps, 50, same, 'step')).toBe(steps);
  });

  test('folds an action into the state before it', () => {
    const mark = history.lastSeq();
    let steps = history.emptyHistory<string>();
    for (const snap of ['a', 'b', 'c']) steps = history.pushHistory(steps, snap, same, snap);
    const [, second, third] = steps.past;
    // Starting after 'a', the entries of 'b' and 'c' become one: it keeps the snapshot 'b', the
    // state before the action, and takes the number of 'c', so it still ranks as the newest.
    expect(history.foldSince(steps, mark + 1, 'both', 7).past).toEqual([
      steps.past[0],
      { ...second, seq: third!.seq, label: 'both', group: 7 },
    ]);
    // Nothing was pushed after this mark, so no new list is made.
    expect(history.foldSince(steps, history.lastSeq(), 'none', 7)).toBe(steps);
    expect(history.tagSince(steps, history.lastSeq(), 'none', 7)).toBe(steps);
  });
});

describe('the router', () => {
  test('takes the newest step of a mode, and tells its readers', () => {
    const router = createUndoRouter();
    const [words, overlays] = [storeOf(router, 'words', 0), storeOf(router, 'overlays', 0)];
    const tell = vi.fn();
    expect([router.undoLabel('edit'), router.undoIn('edit'), router.getUndoVersion()]).toEqual([
      null,
      false,
      0,
    ]);
    overlays.set(1, 'caption move');
    // Pushed after the overlay step, so it has the higher number and is the first to be undone.
    words.set(1, 'word cut');
    const unsubscribe = router.subscribeUndoRouter(tell);
    expect([router.undoLabel('edit'), router.canUndo('clips')]).toEqual(['word cut', false]);
    expect(router.undoIn('edit')).toBe(true);
    expect([words.value, overlays.value, router.redoLabel('edit')]).toEqual([0, 1, 'word cut']);

    // The push makes the router clear the redo list of `words`, although the change was made in
    // `overlays`.
    overlays.set(2);
    expect(router.canRedo('edit')).toBe(false);
    unsubscribe();
    router.noteChange();
    // One call for the undo and one for the overlay push. The first two pushes came before the
    // subscription, `noteChange` after its end.
    expect(tell).toHaveBeenCalledTimes(2);
  });

  test('undoes an action over several stores in one step', () => {
    const router = createUndoRouter();
    const [words, overlays] = [storeOf(router, 'words', 0), storeOf(router, 'overlays', 0, true)];
    words.set(1, 'word cut');
    // Taken after 'word cut', so that step stays out of the fold and is still there to undo
    // afterwards.
    const mark = router.stepMark();
    words.set(2);
    for (const next of [1, 2, 3]) overlays.set(next);
    router.foldStep('edit', mark, 'auto-edit');
    expect(router.undoLabel('edit')).toBe('auto-edit');
    // The newest step is the last overlay one. Its group then takes back the other two overlay
    // steps and the word step, and stops before 'word cut', which has no group.
    router.undoIn('edit');
    expect([words.value, overlays.value, router.undoLabel('edit')]).toEqual([1, 0, 'word cut']);
    router.redoIn('edit');
    expect([words.value, overlays.value]).toEqual([2, 3]);
  });

  test('leaves a single step its own name', () => {
    const router = createUndoRouter();
    const words = storeOf(router, 'words', 0);
    const mark = router.stepMark();
    words.set(1, 'word cut');
    // One push since the mark gives a difference of 1, below the 2 that `foldStep` needs, so the
    // label isn't replaced.
    router.foldStep('edit', mark, 'auto-edit');
    expect(router.undoLabel('edit')).toBe('word cut');
  });
});

test('a transcript change is named after what it did', () => {
  const cut = { ...EMPTY_EDITS, cut: ['1|a'] };
  const fixed = { ...EMPTY_EDITS, overrides: { '1|a': 'b' } };
  // The last pair changes only `cutGaps`, which neither count includes, so it gets the general
  // name.
  const pairs: [WordEdits, WordEdits][] = [
    [EMPTY_EDITS, cut],
    [cut, EMPTY_EDITS],
    [EMPTY_EDITS, fixed],
    [fixed, { ...fixed, cutGaps: ['1|a>2|b'] }],
  ];
  expect(pairs.map((pair) => wordEditLabel(...pair))).toEqual([
    'word cut in the transcript',
    'word restore in the transcript',
    'word correction in the transcript',
    'transcript change',
  ]);
});
