// A framing that nobody placed by hand changes without undo steps of its own. Deriving it again doesn't always give
// what was there, since some turn edits leave it alone. So the store's steps remember it.
import type { LayoutEntry } from '../../../lib/framing/layoutEntry.ts';
import { streetLayoutKey } from '../../../lib/framing/layoutKeys.ts';
import type { DerivedFramings } from '../../../lib/street/snapshots.ts';
import { useLayoutDoc } from '../../framing/useLayoutDoc.ts';
import { street } from '../streetState.ts';

let epoch = 0;

export const framingOf = (sourceId: string): LayoutEntry | undefined =>
  useLayoutDoc.getState().byClip[streetLayoutKey(sourceId)];

/** Something that undo doesn't take back has changed the framing: a setting, or an answer of the engine. */
export function outdateDerivedFramings(): void {
  epoch++;
}

export function derivedFramings(): DerivedFramings {
  const derived = street().sources.flatMap(({ id }) => {
    const entry = framingOf(id);
    return entry && !entry.handEdited ? [[id, { doc: entry.doc, dirty: entry.dirty }]] : [];
  });
  return { epoch, bySource: Object.fromEntries(derived) };
}

/** False when the interview's framing can't be had from what was remembered. */
export function restoreDerived(sourceId: string, remembered: DerivedFramings | undefined): boolean {
  const [entry, was] = [framingOf(sourceId), remembered?.bySource[sourceId]];
  if (!entry || entry.handEdited || !was || remembered?.epoch !== epoch) return false;
  if (was.doc !== entry.doc)
    useLayoutDoc.getState().rederive(streetLayoutKey(sourceId), entry.draft, was.doc, was.dirty);
  return true;
}
