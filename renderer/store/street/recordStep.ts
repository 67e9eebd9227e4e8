import { sameValue } from '../../../shared/general/sameValue.ts';
import { neverDedupe } from '../../lib/framing/layoutEntry.ts';
import { type StreetSnapshot, snapshot } from '../../lib/street/snapshots.ts';
import { pushHistory } from '../../lib/undo/history.ts';
import { foldStep, notePush, stepMark } from '../../lib/undo/undoRouter.ts';
import { derivedFramings } from './framing/derivedFramings.ts';
import { type StreetFields, setStreet, street } from './streetState.ts';

export const presentSnapshot = (): StreetSnapshot => ({ ...snapshot(street()), derived: derivedFramings() });

/** Makes a change as an undo step, and none when it changes nothing. */
export function recordStep(label: string, patch: Partial<StreetFields>): void {
  if (sameValue({ ...street(), ...patch }, street())) return;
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
