/*
 * Checks the framing store together with the undo router, under the mode `street`. A test seeds
 * entries with `init`, changes them mostly through a small helper that opens an undo step before
 * it writes, and reads the entries back. Steps are taken back either at one key or through the
 * router, which reaches the store by way of `installLayoutUndo`. The store is shared by the whole
 * module, so its entries are emptied before each test.
 */
import { beforeEach, expect, it } from 'vitest';
import { wholeShotDoc } from '../../../shared/framing/wholeShot.ts';
import { isWorthSaving } from '../../lib/framing/isWorthSaving.ts';
import { canRedo, foldStep, redoIn, stepMark, undoIn } from '../../lib/undo/undoRouter.ts';
import { installLayoutUndo } from './layoutUndo.ts';
import { useLayoutDoc } from './useLayoutDoc.ts';

const [draft, saved, moved] = [10, 11, 12].map((sec) => wholeShotDoc(1920, 1080, sec)) as [Doc, Doc, Doc];
type Doc = ReturnType<typeof wholeShotDoc>;
const [A, B] = ['street:a', 'street:b'];
const layouts = useLayoutDoc.getState;
const entry = (key = A) => layouts().byClip[key]!;

function edit(key: string, doc: Doc, automatic = false): void {
  layouts().beginGesture(key, 'framing');
  layouts().update(key, () => doc, { automatic });
}

beforeEach(() => {
  useLayoutDoc.setState({ byClip: {} });
  installLayoutUndo('street');
});

it('keeps an existing entry, and takes only a new draft when asked', () => {
  layouts().init(A, draft, saved);
  const first = entry();
  layouts().init(A, moved, moved);
  expect(entry()).toBe(first);
  layouts().init(A, moved, null, { adoptDraft: true });
  // `doc` is `saved`, since `init` prefers a saved document to the draft. Adopting swaps `draft`
  // alone.
  expect(entry()).toEqual({ ...first, doc: saved, draft: moved, dirty: true, handEdited: true });
});

it('saves framing that was set by hand and came back by Undo', () => {
  layouts().init(A, draft);
  edit(A, moved);
  layouts().resetToDraft(A);
  expect([entry().doc, isWorthSaving(entry())]).toEqual([draft, false]);
  undoIn('street');
  // The step back leaves `dirty` false, so being worth saving can't rest on that flag alone.
  expect([entry().doc, entry().dirty, isWorthSaving(entry())]).toEqual([moved, false, true]);
  redoIn('street');
  expect([entry().doc, isWorthSaving(entry())]).toEqual([draft, false]);
});

it('counts a document of unknown origin as the user’s until a hand edit or a verdict decides', () => {
  for (const key of [A, B]) layouts().init(key, draft, saved, { savedByHand: 'unknown' });
  edit(A, moved, true);
  expect(entry()).toMatchObject({ provisional: true, handEdited: true });
  layouts().settle(A, false);
  // This step was opened before the verdict, so undoing it shows that `settle` reaches the past
  // too.
  layouts().undo(A);
  expect([entry().provisional, entry().handEdited]).toEqual([undefined, false]);

  // A hand edit answers the question itself, so the later verdict finds nothing provisional and
  // changes nothing.
  edit(B, moved);
  layouts().settle(B, false);
  expect([entry(B).provisional, entry(B).handEdited]).toEqual([undefined, true]);
});

it('abandons every redo list of its own mode on a new step, and none of another mode', () => {
  for (const key of [A, B, 'clips:h:1']) layouts().init(key, draft);
  for (const key of [A, 'clips:h:1']) {
    edit(key, moved);
    layouts().undo(key);
  }
  edit(B, moved);
  expect([canRedo('street'), entry('clips:h:1').future.length]).toEqual([false, 1]);
});

it('undoes an action over several interviews as one, with regions patched in every snapshot', () => {
  for (const key of [A, B]) layouts().init(key, draft);
  const mark = stepMark();
  // A gets two steps and B one. Once folded, a single undo has to take A back over both.
  for (const key of [A, A, B]) edit(key, moved);
  foldStep('street', mark, 'both');
  layouts().patchRegions(B, (doc) => (doc === draft ? saved : doc));
  undoIn('street');
  expect([entry(A).doc, entry(B).doc, entry(A).past]).toEqual([draft, saved, []]);
});
