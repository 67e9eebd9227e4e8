import { createChanges } from '../../../shared/general/changes.ts';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { type HistoryEntry, lastSeq, type UndoHistory } from './history.ts';

type BringBack = () => void;

/** What a store registers so that its steps take part in the undo of a mode. */
export interface UndoDomain {
  /** Unique within the mode. */
  id: string;
  /** Null while it has no history of its own: the router then never picks it. */
  getHistory(): UndoHistory | null;
  undo(): void;
  redo(): void;
  /** Empties its redo lists. May answer how to bring them back, which a push that comes to nothing asks for. */
  clearFuture(): BringBack | undefined;
  /** Merges its steps after the mark into the given group. */
  fold?(mark: number, label: string, group: number): void;
  /** Why its top step must wait; null when it can be taken. */
  refusal?(way: Way): string | null;
  /** Undoes (or redoes) its steps of the group if its top step belongs to it; returns whether it did. */
  undoGroup?(group: number): boolean;
  redoGroup?(group: number): boolean;
}

export type Way = 'undo' | 'redo';

const topOf = (domain: UndoDomain, way: Way): HistoryEntry<unknown> | undefined => {
  const history = domain.getHistory();
  return way === 'undo' ? history?.past.at(-1) : history?.future[0];
};

/** Undoes and redoes the newest step of a mode, whichever of its stores holds it. */
export function createUndoRouter() {
  const domains = new Map<ProjectMode, readonly UndoDomain[]>();
  const changes = createChanges();
  let version = 0;
  let lastGroup = 0;

  const domainsOf = (mode: ProjectMode): readonly UndoDomain[] => domains.get(mode) ?? [];

  /** A store replaced or cleared a history without a push. */
  function noteChange(): void {
    version++;
    changes.notify();
  }

  function newest(mode: ProjectMode, way: Way) {
    let best: { domain: UndoDomain; entry: HistoryEntry<unknown> } | null = null;
    for (const domain of domainsOf(mode)) {
      const entry = topOf(domain, way);
      if (entry && (!best || entry.seq > best.entry.seq)) best = { domain, entry };
    }
    return best;
  }

  const stepRefusal = (mode: ProjectMode, way: Way): string | null =>
    newest(mode, way)?.domain.refusal?.(way) ?? null;

  function step(mode: ProjectMode, way: Way): boolean {
    const found = newest(mode, way);
    if (!found || stepRefusal(mode, way)) return false;
    const { group } = found.entry;
    found.domain[way]();
    if (group !== undefined)
      for (const domain of domainsOf(mode))
        if (way === 'undo') domain.undoGroup?.(group);
        else domain.redoGroup?.(group);
    noteChange();
    return true;
  }

  const getUndoVersion = (): number => version;

  return {
    /** A domain with the same id gives way to the new one. */
    registerUndoDomain(mode: ProjectMode, domain: UndoDomain): void {
      domains.set(mode, [...domainsOf(mode).filter(({ id }) => id !== domain.id), domain]);
    },
    canUndo: (mode: ProjectMode): boolean => newest(mode, 'undo') !== null,
    canRedo: (mode: ProjectMode): boolean => newest(mode, 'redo') !== null,
    undoLabel: (mode: ProjectMode): string | null => newest(mode, 'undo')?.entry.label ?? null,
    redoLabel: (mode: ProjectMode): string | null => newest(mode, 'redo')?.entry.label ?? null,
    /** Names the step that an undo (a redo) would take now; null when there is none. */
    nextStepId: (mode: ProjectMode, way: Way): number | null => newest(mode, way)?.entry.seq ?? null,
    /** Why the step that an undo (a redo) would take must wait; null when it can be taken. */
    stepRefusal,
    undoIn: (mode: ProjectMode): boolean => step(mode, 'undo'),
    redoIn: (mode: ProjectMode): boolean => step(mode, 'redo'),
    /**
     * A store pushed a step: nothing that was undone before it can be redone. Answers how to bring those steps back,
     * for a step that is dropped again.
     */
    notePush(mode: ProjectMode, fromDomainId: string): BringBack {
      const cleared = domainsOf(mode)
        .filter(({ id }) => id !== fromDomainId)
        .map((domain) => domain.clearFuture());
      noteChange();
      return () => {
        for (const bringBack of cleared) bringBack?.();
      };
    },
    noteChange,
    /** Taken before an action that may change several stores. */
    stepMark: lastSeq,
    /** Joins what was pushed since the mark into one step. */
    foldStep(mode: ProjectMode, mark: number, label: string): void {
      if (lastSeq() - mark < 2) return;
      const group = ++lastGroup;
      for (const domain of domainsOf(mode)) domain.fold?.(mark, label, group);
      noteChange();
    },
    getUndoVersion,
    subscribeUndoRouter: changes.subscribe,
    /** What buttons and menus read `canUndo` and the labels through. */
    undoRouterStore: { subscribe: changes.subscribe, getSnapshot: getUndoVersion },
  };
}

export const {
  registerUndoDomain,
  canUndo,
  canRedo,
  undoLabel,
  redoLabel,
  nextStepId,
  stepRefusal,
  undoIn,
  redoIn,
  notePush,
  noteChange,
  stepMark,
  foldStep,
  getUndoVersion,
  subscribeUndoRouter,
  undoRouterStore,
} = createUndoRouter();
