import type { Highlight } from '../../../shared/records/clipsProject.ts';
import { inOrder, type Span } from '../../../shared/records/time.ts';
import { isProtected, MERGE_OVERLAP_FRAC, overlapFrac } from './highlights.ts';
import { mergeHighlights } from './mergeHighlights.ts';

const isSameMoment = (a: Span, b: Span): boolean => overlapFrac(a, b) > MERGE_OVERLAP_FRAC;

/** Also a clip whose only change is a zoom: one that was found anew would come without it. */
const isTouched = (own: Highlight): boolean => isProtected(own) || Boolean(own.zooms?.length);

/**
 * Adds what a search found to the clips that are there. They were paid for: one gives way only to a new one of the same
 * moment, and only when the user never touched it.
 */
export function addFound(existing: readonly Highlight[], found: readonly Highlight[]) {
  const stays = existing.filter(isTouched);
  const fresh = found.filter((one) => !stays.some((own) => isSameMoment(one, own)));
  const replaced = existing.filter(
    (own) => !stays.includes(own) && fresh.some((one) => isSameMoment(one, own)),
  );
  const merged = mergeHighlights(replaced, fresh);
  const others = existing.filter((own) => !replaced.includes(own));
  return { ...merged, highlights: inOrder([...others, ...merged.highlights]) };
}

/** Where clips lie or were found, thrown away or not: a search is paid for other moments. */
export const shownSpans = (highlights: readonly Highlight[]): Span[] =>
  highlights.flatMap(({ start, end, aiStart, aiEnd }) => [
    { start, end },
    // What was trimmed off was seen as well.
    ...(aiStart !== null && aiEnd !== null ? [{ start: aiStart, end: aiEnd }] : []),
  ]);
