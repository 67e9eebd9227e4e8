/** A step that can be taken back or put back; `snap` is what its store held before (after) it. */
export interface HistoryEntry<S> {
  snap: S;
  /** Its number in the page-wide sequence: it orders the steps of different histories. */
  seq: number;
  label: string;
  /** Set when the step belongs to an action that several histories share. */
  group?: number;
}

/** One store's steps. Never changed in place. */
export interface UndoHistory<S = unknown> {
  /** Oldest first: the last one is what an undo takes back. */
  past: readonly HistoryEntry<S>[];
  /** Nearest first: the first one is what a redo puts back. */
  future: readonly HistoryEntry<S>[];
}

const MAX_STEPS = 50;

let sequence = 0;
const nextSeq = (): number => ++sequence;
export const lastSeq = (): number => sequence;

export const emptyHistory = <S>(): UndoHistory<S> => ({ past: [], future: [] });

/** Remembers what is about to change, unless the newest step holds the same already. */
export function pushHistory<S>(
  history: UndoHistory<S>,
  present: S,
  same: (a: S, b: S) => boolean,
  label: string,
): UndoHistory<S> {
  const top = history.past.at(-1);
  if (top && same(top.snap, present)) return history;
  return { past: newest([...history.past, { snap: present, seq: nextSeq(), label }]), future: [] };
}

const newest = <S>(past: readonly HistoryEntry<S>[]) => past.slice(-MAX_STEPS);

export interface HistoryStep<S> {
  /** What the store must hold now. */
  snapshot: S;
  history: UndoHistory<S>;
}

/** Snapshots the current state for the opposite stack, under the step's label. */
const banked = <S>({ label, group }: HistoryEntry<S>, present: S): HistoryEntry<S> => ({
  snap: present,
  seq: nextSeq(),
  label,
  ...(group !== undefined && { group }),
});

export function undoHistory<S>({ past, future }: UndoHistory<S>, present: S): HistoryStep<S> | null {
  const top = past.at(-1);
  if (!top) return null;
  return {
    snapshot: top.snap,
    history: { past: past.slice(0, -1), future: [banked(top, present), ...future] },
  };
}

export function redoHistory<S>({ past, future }: UndoHistory<S>, present: S): HistoryStep<S> | null {
  const [first, ...rest] = future;
  if (!first) return null;
  return {
    snapshot: first.snap,
    history: { past: newest([...past, banked(first, present)]), future: rest },
  };
}

/** Names the steps after a mark as parts of one action; each stays a step of its own. */
export function tagSince<S>(
  history: UndoHistory<S>,
  afterSeq: number,
  label: string,
  group: number,
): UndoHistory<S> {
  if (!history.past.some((entry) => entry.seq > afterSeq)) return history;
  return {
    ...history,
    past: history.past.map((entry) => (entry.seq > afterSeq ? { ...entry, label, group } : entry)),
  };
}

/** Joins the steps after a mark into one, which goes back to before the first of them. */
export function foldSince<S>(
  history: UndoHistory<S>,
  afterSeq: number,
  label: string,
  group: number,
): UndoHistory<S> {
  const from = history.past.findIndex((entry) => entry.seq > afterSeq);
  const first = history.past[from];
  if (!first) return history;
  const { seq } = history.past.at(-1)!;
  return { ...history, past: [...history.past.slice(0, from), { ...first, seq, label, group }] };
}
