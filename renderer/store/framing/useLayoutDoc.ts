/*
 * Keeps one framing entry per key, each with its document, its draft and its own undo steps.
 * Writes to an existing entry run through `changeEntries`, which skips unknown keys and sets state
 * only when an entry differs. An edit opens its step with `beginGesture`, which also tells the
 * undo router, and then writes with `update`; a write without that first call can't be undone by
 * itself. The operations that take a prefix act on all entries of a mode at once, so that the
 * router can treat them as one history.
 */
import { create } from 'zustand';
import { patched } from '../../../shared/general/patched.ts';
import { without } from '../../../shared/general/without.ts';
import type { LayoutDoc } from '../../../shared/records/framing.ts';
import {
  answered,
  type LayoutEntry,
  nextStep,
  nobodys,
  patchedEverywhere,
  stepped,
  withStep,
} from '../../lib/framing/layoutEntry.ts';
import { layoutDomainIdFor, layoutKeyMode } from '../../lib/framing/layoutKeys.ts';
import { foldSince } from '../../lib/undo/history.ts';
import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import { noteChange, notePush } from '../../lib/undo/undoRouter.ts';

interface LayoutInitOptions {
  /** An existing entry takes the new draft and keeps everything else. */
  adoptDraft?: boolean;
  /** Shown instead of the draft when nothing was saved. */
  derived?: LayoutDoc | null;
  /**
   * Read only along with a saved document; it counts as true when left out. With 'unknown' the
   * entry counts as the user's but stays provisional, until a hand edit or `settle` decides.
   */
  savedByHand?: boolean | 'unknown';
}

type DocChange = (doc: LayoutDoc) => LayoutDoc;

/** An edit is one `beginGesture`, followed by any number of `update`s. Unknown keys are ignored. */
interface LayoutDocState {
  byClip: Readonly<Record<string, LayoutEntry>>;
  init(key: string, draft: LayoutDoc, saved?: LayoutDoc | null, options?: LayoutInitOptions): void;
  beginGesture(key: string, label: string): void;
  /** An `automatic` write doesn't make the framing the user's. */
  update(key: string, change: DocChange, options?: { automatic?: boolean }): void;
  undo(key: string): void;
  redo(key: string): void;
  resetToDraft(key: string, to?: LayoutDoc): void;
  /** Replaces framing that a mode derived from its own data, without an undo step. */
  rederive(key: string, draft: LayoutDoc, doc: LayoutDoc, dirty: boolean): void;
  /** Decides whether a provisional entry was placed by hand. */
  settle(key: string, byHand: boolean): void;
  clear(key: string): void;
  clearFuture(key: string): void;
  /** Answers how to bring them back, for as long as no framing changes. */
  clearAllFutures(prefix?: string): () => void;
  patchRegions(key: string, change: DocChange): void;
  foldSince(prefix: string, mark: number, label: string, group: number): void;
  undoGroup(prefix: string, group: number): boolean;
  redoGroup(prefix: string, group: number): boolean;
}

type EntryChange = (entry: LayoutEntry) => LayoutEntry;

const withoutFuture: EntryChange = (entry) => (entry.future.length > 0 ? { ...entry, future: [] } : entry);

/** The editable framing of every highlight and interview. */
export const useLayoutDoc = create<LayoutDocState>((set, get) => {
  /** Returns whether any entry changed; subscribers are notified only then. */
  function changeEntries(keys: readonly string[], change: EntryChange): boolean {
    const { byClip } = get();
    const changed = keys.flatMap((key) => (byClip[key] ? [[key, change(byClip[key])]] : []));
    const next = patched(byClip, Object.fromEntries(changed));
    // Compared by identity: this counts on `patched` answering the same object when no entry has
    // changed.
    if (next !== byClip) set({ byClip: next });
    return next !== byClip;
  }
  const changeEntry = (key: string, change: EntryChange): void => void changeEntries([key], change);
  const keysWith = (prefix: string) => Object.keys(get().byClip).filter((key) => key.startsWith(prefix));

  function pushStep(key: string, change: EntryChange): void {
    // The router hears of a step only when one was really pushed, so an unknown key doesn't cost
    // the other histories their redo steps.
    if (changeEntries([key], change)) notePush(layoutKeyMode(key), layoutDomainIdFor(key));
  }
  // Entries of one group may lie among others that took no part. Only those whose next step
  // carries the group move, and the answer tells whether one did.
  const stepGroup = (way: 'undo' | 'redo') => (prefix: string, group: number) =>
    changeEntries(keysWith(prefix), (entry) =>
      nextStep(entry, way)?.group === group ? stepped(entry, way) : entry,
    );

  return {
    byClip: {},

    init(key, draft, saved, { adoptDraft = false, derived, savedByHand = true } = {}) {
      // A repeated `init` must not overwrite edits or undo steps, so an existing entry gives up
      // its draft at most.
      if (get().byClip[key]) {
        if (adoptDraft) changeEntry(key, (entry) => patched(entry, { draft }));
        return;
      }
      // With draft D, saved S and 'unknown', the entry shows S and is dirty, hand-edited and
      // provisional. With nothing saved it shows `derived` or D, and none of the three marks is
      // set.
      const entry: LayoutEntry = {
        doc: saved ?? derived ?? draft,
        draft,
        past: [],
        future: [],
        dirty: !!saved,
        handEdited: !!saved && savedByHand !== false,
        ...(saved && savedByHand === 'unknown' && { provisional: true }),
      };
      set({ byClip: { ...get().byClip, [key]: entry } });
    },

    beginGesture: (key, label) => pushStep(key, (entry) => withStep(entry, label)),

    // Redo steps would lead away from a document that is no longer shown, so they go. `handEdited`
    // never falls back here: an automatic write after a hand edit leaves it true, and leaves a
    // provisional entry provisional.
    update: (key, change, { automatic = false } = {}) =>
      changeEntry(key, (entry) => ({
        ...(automatic ? entry : answered(entry)),
        doc: change(entry.doc),
        future: [],
        dirty: true,
        handEdited: entry.handEdited || !automatic,
      })),

    undo: (key) => changeEntry(key, (entry) => stepped(entry, 'undo')),
    redo: (key) => changeEntry(key, (entry) => stepped(entry, 'redo')),

    // `withStep` has to see the entry before its document is replaced, or undo would have nothing
    // to return to. `to` is shown in place of the draft, which itself stays as it is.
    resetToDraft: (key, to) =>
      pushStep(key, (entry) => ({
        ...answered(withStep(entry, UNDO_LABEL.framingReset)),
        doc: to ?? entry.draft,
        dirty: false,
        handEdited: false,
      })),

    rederive: (key, draft, doc, dirty) =>
      changeEntry(key, (entry) => ({ ...answered(entry), draft, doc, dirty, handEdited: false })),

    settle: (key, byHand) =>
      changeEntry(key, (entry) => {
        if (!entry.provisional) return entry;
        if (byHand) return answered(entry);
        // The snapshots are changed as well: an undo after the verdict would else bring back the
        // claim that the user placed the framing.
        const [past, future] = [entry.past.map(nobodys), entry.future.map(nobodys)];
        return { ...answered(entry), past, future, handEdited: false };
      }),

    clear(key) {
      if (!get().byClip[key]) return;
      set({ byClip: without(get().byClip, [key]) });
      // The entry's undo steps went with it, so the router is told.
      noteChange();
    },

    clearFuture: (key) => changeEntry(key, withoutFuture),
    clearAllFutures(prefix = '') {
      // The whole earlier record is put back, which would wipe out later edits. The identity test
      // prevents that: after one more change to an entry, the answered function does nothing.
      const before = get().byClip;
      changeEntries(keysWith(prefix), withoutFuture);
      const cleared = get().byClip;
      return () => {
        if (get().byClip === cleared) set({ byClip: before });
      };
    },
    // Opens no step, and reaches the snapshots too, so that an undo doesn't return to unpatched
    // regions.
    patchRegions: (key, change) => changeEntry(key, (entry) => patchedEverywhere(entry, change)),

    // Inside the arrow, `foldSince` is the imported function and not this method. Only the past is
    // taken from its answer; redo steps stay.
    foldSince: (prefix, mark, label, group) =>
      void changeEntries(keysWith(prefix), (entry) =>
        patched(entry, { past: foldSince(entry, mark, label, group).past }),
      ),
    undoGroup: stepGroup('undo'),
    redoGroup: stepGroup('redo'),
  };
});
