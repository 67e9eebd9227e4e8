import { neverDedupe } from '../../lib/framing/layoutEntry.ts';
import { type StreetSnapshot, snapshot } from '../../lib/street/snapshots.ts';
import { pushHistory } from '../../lib/undo/history.ts';
import { foldStep, notePush, stepMark } from '../../lib/undo/undoRouter.ts';
import { derivedFramings } from './framing/derivedFramings.ts';
import { type StreetFields, setStreet, street } from './streetState.ts';

export const presentSnapshot = (): StreetSnapshot => ({ ...snapshot(street()), derived: derivedFramings() });

/** Makes a change as an undo step. The caller has made sure that something changes. */
export function recordStep(label: string, patch: Partial<StreetFields>): void {
  setStreet({ ...patch, history: pushHistory(street().history, presentSnapshot(), neverDedupe, label) });
  notePush('street', 'street');
}

/** Whatever the action records, in the store and in any framing, is undone together. */
export function oneStep<T>(label: string, action: () => T): T {
  const mark = stepMark();
  const result = action();
  foldStep('street', mark, label);
  return result;
}
