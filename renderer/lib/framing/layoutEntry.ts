import { patched } from '../../../shared/general/patched.ts';
import type { LayoutDoc } from '../../../shared/records/framing.ts';
import { type HistoryEntry, pushHistory, redoHistory, undoHistory } from '../undo/history.ts';

/** An undo step of a framing; `handEdited` is the flag that belongs with its snapshot. */
type LayoutStep = HistoryEntry<LayoutDoc> & { handEdited?: boolean };

/** One editable framing with its own undo and redo lists. */
export interface LayoutEntry {
  doc: LayoutDoc;
  /** The document made from the engine's framing, which a reset returns to. */
  draft: LayoutDoc;
  past: readonly LayoutStep[];
  future: readonly LayoutStep[];
  /** Written since it was drafted or reset. Use `isWorthSaving` to decide on saving. */
  dirty: boolean;
  /** The user placed it, so it is never derived again when settings change. */
  handEdited: boolean;
  /** A saved document that counts as hand-edited until `settle` decides. */
  provisional?: true;
}

export const neverDedupe = (): boolean => false;

const markTop = (steps: readonly LayoutStep[], handEdited: boolean): readonly LayoutStep[] =>
  steps.length === 0 ? steps : steps.with(-1, { ...steps.at(-1)!, handEdited });

export const answered = ({ provisional: _, ...entry }: LayoutEntry): LayoutEntry => entry;

export const nobodys = (step: LayoutStep): LayoutStep =>
  step.handEdited ? { ...step, handEdited: false } : step;

/** Pushes the current document as an undo step, even if it equals the previous one. */
export function withStep(entry: LayoutEntry, label: string): LayoutEntry {
  const { past } = pushHistory(entry, entry.doc, neverDedupe, label);
  return { ...entry, past: markTop(past, entry.handEdited), future: [] };
}

export const nextStep = ({ past, future }: LayoutEntry, way: 'undo' | 'redo'): LayoutStep | undefined =>
  way === 'undo' ? past.at(-1) : future[0];

/** Undoes or redoes one step. The hand-edit flag moves with the snapshots; `dirty` stays. */
export function stepped(entry: LayoutEntry, way: 'undo' | 'redo'): LayoutEntry {
  const result = (way === 'undo' ? undoHistory : redoHistory)(entry, entry.doc);
  if (!result) return entry;
  const { past, future } = result.history;
  const { handEdited } = entry;
  return {
    ...entry,
    doc: result.snapshot,
    handEdited: nextStep(entry, way)?.handEdited ?? handEdited,
    past: way === 'redo' ? markTop(past, handEdited) : past,
    future: way === 'undo' ? [{ ...future[0]!, handEdited }, ...future.slice(1)] : future,
  };
}

/** Applies a change to the document and to every snapshot, so that undo never brings the old form back. */
export function patchedEverywhere(entry: LayoutEntry, change: (doc: LayoutDoc) => LayoutDoc): LayoutEntry {
  const patchAll = (steps: readonly LayoutStep[]) => {
    const next = steps.map((step) => {
      const snap = change(step.snap);
      return snap === step.snap ? step : { ...step, snap };
    });
    return next.every((step, index) => step === steps[index]) ? steps : next;
  };
  return patched(entry, {
    doc: change(entry.doc),
    past: patchAll(entry.past),
    future: patchAll(entry.future),
  });
}
