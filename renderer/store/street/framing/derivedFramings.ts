// A framing that nobody placed by hand changes without undo steps of its own. Deriving it again doesn't always give
// what was there, since some turn edits leave it alone. So the store's steps remember it.
import type { LayoutDoc } from '../../../../shared/records/framing.ts';
import type { LayoutEntry } from '../../../lib/framing/layoutEntry.ts';
import { streetLayoutKey } from '../../../lib/framing/layoutKeys.ts';
import type { DerivedFramings } from '../../../lib/street/snapshots.ts';
import { useLayoutDoc } from '../../framing/useLayoutDoc.ts';
import { street } from '../streetState.ts';

export const framingOf = (sourceId: string): LayoutEntry | undefined =>
  useLayoutDoc.getState().byClip[streetLayoutKey(sourceId)];

const outdated = new WeakSet<LayoutDoc>();

/**
 * Something that undo doesn't take back has changed these framings: a setting, or an answer of the engine. What the undo
 * lists hold of them no longer fits, except where it is what shows now.
 */
export function outdateDerivedFramings(sourceIds: readonly string[]): void {
  const { past, future } = street().history;
  for (const id of sourceIds) {
    const own = framingOf(id);
    const remembered = [
      ...[...past, ...future].map(({ snap }) => snap.derived?.[id]?.doc),
      ...[...(own?.past ?? []), ...(own?.future ?? [])].map(({ snap }) => snap),
    ];
    for (const doc of remembered) if (doc && doc !== own?.doc) outdated.add(doc);
  }
}

/** One that an undo of its own has brought back. What was placed by hand stays as it was placed. */
export function isFramingOutdated(sourceId: string): boolean {
  const entry = framingOf(sourceId);
  return !!entry && !entry.handEdited && outdated.has(entry.doc);
}

export const derivedFramings = (): DerivedFramings =>
  Object.fromEntries(
    street().sources.flatMap(({ id }) => {
      const entry = framingOf(id);
      return entry && !entry.handEdited ? [[id, { doc: entry.doc, dirty: entry.dirty }]] : [];
    }),
  );

/** False when the interview's framing can't be had from what was remembered. */
export function restoreDerived(sourceId: string, remembered: DerivedFramings | undefined): boolean {
  const [entry, was] = [framingOf(sourceId), remembered?.[sourceId]];
  if (!entry || entry.handEdited || !was || outdated.has(was.doc)) return false;
  if (was.doc !== entry.doc)
    useLayoutDoc.getState().rederive(streetLayoutKey(sourceId), entry.draft, was.doc, was.dirty);
  return true;
}
