import type { Highlight } from '../../../shared/records/clipsProject.ts';
import { inOrder } from '../../../shared/records/time.ts';
import { isProtected, MERGE_OVERLAP_FRAC, overlapFrac } from './highlights.ts';

/**
 * Replaces what the user never touched with what a new analysis found. Deleted highlights stay in the list: else a
 * moment that was thrown away would come back with every run.
 */
export function mergeHighlights(existing: readonly Highlight[], incoming: readonly Highlight[]) {
  const kept = existing.filter(isProtected);
  const fresh = incoming.filter((found) =>
    kept.every((own) => overlapFrac(found, own) <= MERGE_OVERLAP_FRAC),
  );
  return {
    highlights: inOrder([...kept, ...fresh]),
    newIds: fresh.map(({ id }) => id),
    droppedIds: existing.filter((highlight) => !isProtected(highlight)).map(({ id }) => id),
  };
}
