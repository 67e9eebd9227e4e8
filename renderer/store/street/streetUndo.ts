/*
 * Connects Street's snapshots with the shared undo mechanism. A step back or forth writes the
 * snapshot and the moved history into the store, then brings the framing of each interview in line
 * with it. Undo also takes back the framing changes that were recorded in the same group.
 */
import { STREET_LAYOUT_PREFIX } from '../../lib/framing/layoutKeys.ts';
import { applySnapshot, reseedTargets, type StreetSnapshot } from '../../lib/street/snapshots.ts';
import { createUndoDomain } from '../../lib/undo/createUndoDomain.ts';
import { useLayoutDoc } from '../framing/useLayoutDoc.ts';
import { reseedOne } from './framing/derivation.ts';
import { restoreDerived } from './framing/derivedFramings.ts';
import { syncAddedFollows } from './people/addedFollows.ts';
import { presentSnapshot } from './recordStep.ts';
import { setStreet, street } from './streetState.ts';

const steps = createUndoDomain<StreetSnapshot>({
  id: 'street',
  mode: () => 'street',
  history: () => street().history,
  setHistory: (history) => setStreet({ history }),
  capture: presentSnapshot,
  apply(snap, history) {
    const before = street();
    // Snapshot and history go in as one patch, so no subscriber sees one without the other.
    setStreet({ ...applySnapshot(before, snap), history });
    syncAddedFollows();
    // Needs the state from before and after. A framing kept in the snapshot is preferred; an
    // interview is seeded anew only when none could be restored and its targets changed.
    const outdated = reseedTargets(before, street());
    for (const source of street().sources)
      if (!restoreDerived(source.id, snap.derived) && outdated.includes(source.id)) reseedOne(source);
  },
});

export const streetUndo: typeof steps = {
  ...steps,
  undo() {
    // The framing changed last, so it goes back first, wherever the playhead is. Else it would keep the wrong one for redo.
    const group = street().history.past.at(-1)?.group;
    if (group !== undefined) useLayoutDoc.getState().undoGroup(STREET_LAYOUT_PREFIX, group);
    steps.undo();
  },
};
