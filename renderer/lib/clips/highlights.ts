import type { Highlight, HighlightStatus } from '../../../shared/records/clipsProject.ts';
import type { Span } from '../../../shared/records/time.ts';

/** A new highlight is dropped when it overlaps a kept one by more than this fraction of the shorter of the two. */
export const MERGE_OVERLAP_FRAC = 0.5;

/** Whether a new analysis keeps the highlight: the user decided on it, made it or changed it. */
export const isProtected = (highlight: Highlight): boolean =>
  highlight.status !== 'pending' ||
  highlight.score === null ||
  highlight.userEdited ||
  highlight.titleEdited === true ||
  highlight.autoEdited === true;

/** How much of the shorter span lies in the other one. */
export function overlapFrac(a: Span, b: Span): number {
  const overlap = Math.min(a.end, b.end) - Math.max(a.start, b.start);
  const shorter = Math.min(a.end - a.start, b.end - b.start);
  return overlap > 0 && shorter > 0 ? overlap / shorter : 0;
}

export const selectedHighlight = <H extends Pick<Highlight, 'id' | 'status'>>(
  highlights: readonly H[],
  selectedId: string | null,
): H | null => highlights.find(({ id, status }) => id === selectedId && status !== 'deleted') ?? null;

/** How much an analysis searches. */
export const regionSpanSec = (region: Span | null | undefined, sourceDurationSec: number): number =>
  region ? region.end - region.start : sourceDurationSec;

export const liveHighlightsOf = (highlights: readonly Highlight[]): Highlight[] =>
  highlights.filter(({ status }) => status !== 'deleted');

export const withStatus = (highlights: readonly Highlight[], status: HighlightStatus): Highlight[] =>
  highlights.filter((highlight) => highlight.status === status);

/** From this score on a highlight counts among the strongest. */
export const STRONG_SCORE = 80;

/** The highlights still to review; with a minimum, only those that score as much. */
export const approvable = (highlights: readonly Highlight[], minScore = -Infinity): Highlight[] =>
  withStatus(highlights, 'pending').filter(({ score }) => (score ?? 0) >= minScore);

/** Clips made by hand first, then from the highest score down. */
export const byScore = (highlights: readonly Highlight[]): Highlight[] =>
  highlights.toSorted((a, b) => (b.score ?? 101) - (a.score ?? 101));

/** Whether the bounds were moved away from those that the analysis found. */
export const canRevert = ({ start, end, aiStart, aiEnd }: Highlight): boolean =>
  aiStart !== null && aiEnd !== null && (start !== aiStart || end !== aiEnd);
