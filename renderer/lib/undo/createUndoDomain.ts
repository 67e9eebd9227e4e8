import { sameValue } from '../../../shared/general/sameValue.ts';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { foldSince, pushHistory, redoHistory, tagSince, type UndoHistory, undoHistory } from './history.ts';
import { noteChange, notePush, type UndoDomain } from './undoRouter.ts';

/** What a store tells about itself to get undo steps. `S` is its snapshot of what one step changes. */
interface UndoOwner<S> {
  id: string;
  /** The mode in which a step is made now. */
  mode(): ProjectMode;
  history(): UndoHistory<S>;
  setHistory(history: UndoHistory<S>): void;
  /** The present state of whatever `like` is a snapshot of. */
  capture(like: S): S;
  /** Puts a snapshot back, and stores the history in the same change. */
  apply(snapshot: S, history: UndoHistory<S>): void;
  /** Each snapshot covers one element only, so a joined action must keep all its steps. */
  keepsSteps?: boolean;
}

interface UndoSteps<S> extends Required<Omit<UndoDomain, 'refusal'>> {
  /** Makes a change as one step, and none when it changes nothing. `present` is what `write` is about to change. */
  edit(present: S, label: string, write: () => void): void;
  /**
   * For what changes bit by bit, like a drag: remembers `present`, which is about to change. Answers the history as it
   * was: the mark for `cancel`.
   */
  begin(present: S, label: string): UndoHistory<S>;
  /** Drops the step again, and brings the mode's redo lists back, when nothing changed since the mark. */
  cancel(mark: UndoHistory<S>): void;
}

/** For each mark, how to bring back the redo lists that its step took from the mode's other stores. */
const clearedSince = new WeakMap<UndoHistory, () => void>();

/** A store's undo steps: the one door for its changes. The result is also what `registerUndoDomain` takes. */
export function createUndoDomain<S>(owner: UndoOwner<S>): UndoSteps<S> {
  const { id, history, capture } = owner;

  const top = (way: 'undo' | 'redo') => (way === 'undo' ? history().past.at(-1) : history().future[0]);

  function step(way: 'undo' | 'redo'): void {
    const entry = top(way);
    const stepped = entry && (way === 'undo' ? undoHistory : redoHistory)(history(), capture(entry.snap));
    if (stepped) owner.apply(stepped.snapshot, stepped.history);
  }

  function stepGroup(way: 'undo' | 'redo', group: number): boolean {
    const isNext = () => top(way)?.group === group;
    const found = isNext();
    while (isNext()) step(way);
    return found;
  }

  function store(next: UndoHistory<S>): boolean {
    const isNew = next !== history();
    if (isNew) owner.setHistory(next);
    return isNew;
  }

  /** Without a newest step that changed nothing: the next change would pass for its repetition, and get no step. */
  function withoutEmptyStep(present: S): UndoHistory<S> {
    const entry = top('undo');
    if (!entry || !sameValue(entry.snap, present)) return history();
    return { ...history(), past: history().past.slice(0, -1) };
  }

  function begin(present: S, label: string): UndoHistory<S> {
    const mark = withoutEmptyStep(present);
    if (store(pushHistory(mark, present, sameValue, label)))
      clearedSince.set(mark, notePush(owner.mode(), id));
    return mark;
  }

  function hasEmptyStep(): boolean {
    const entry = top('undo');
    return !!entry && sameValue(entry.snap, capture(entry.snap));
  }

  function cancel(mark: UndoHistory<S>): void {
    if (!hasEmptyStep() || !store(mark)) return;
    clearedSince.get(mark)?.();
    noteChange();
  }

  return {
    id,
    getHistory: history,
    undo: () => step('undo'),
    redo: () => step('redo'),
    undoGroup: (group) => stepGroup('undo', group),
    redoGroup: (group) => stepGroup('redo', group),
    fold: (...action) => void store((owner.keepsSteps ? tagSince : foldSince)(history(), ...action)),

    clearFuture() {
      const before = history();
      if (before.future.length === 0) return;
      const cleared = { ...before, future: [] };
      store(cleared);
      return () => {
        if (history() === cleared) store(before);
      };
    },

    begin,
    cancel,
    edit(present, label, write) {
      const mark = withoutEmptyStep(present);
      store(pushHistory(mark, present, sameValue, label));
      write();
      // Only now: a change of nothing must not take the redo steps of the mode's other stores.
      if (hasEmptyStep()) cancel(mark);
      else notePush(owner.mode(), id);
    },
  };
}
