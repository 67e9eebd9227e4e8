import type { JobDescription } from '../../../shared/job/jobDescription.ts';

/** What the price of one export depends on. */
export type PriceQuestion = Omit<JobDescription, 'mode'>;

export interface QuotedClip extends PriceQuestion {
  id: string;
}

export interface QuoteInput extends Required<PriceQuestion> {
  key: string;
}

/** Tokens by clip id; a clip whose price is not known has no entry. */
export type Quotes = Readonly<Record<string, number>>;

/** Clips with the same key cost the same. */
const quoteKey = ({ durationSec, reuseTranscript, reuseTitle }: PriceQuestion): string =>
  `${Math.round(durationSec)}|${reuseTranscript ? 1 : 0}|${reuseTitle ? 1 : 0}`;

export function distinctQuoteInputs(clips: readonly PriceQuestion[]): QuoteInput[] {
  const byKey = new Map(clips.map((clip) => [quoteKey(clip), clip]));
  return [...byKey].map(([key, { durationSec, reuseTranscript = false, reuseTitle = false }]) => ({
    key,
    durationSec: Math.round(durationSec),
    reuseTranscript,
    reuseTitle,
  }));
}

export const buildQuotes = (
  clips: readonly QuotedClip[],
  byKey: ReadonlyMap<string, number | null>,
): Quotes =>
  Object.fromEntries(
    clips.flatMap((clip) => {
      const tokens = byKey.get(quoteKey(clip));
      return typeof tokens === 'number' ? [[clip.id, tokens]] : [];
    }),
  );

const sumQuotes = (items: readonly { id: string }[], quotes: Quotes): number =>
  items.reduce((sum, { id }) => sum + (quotes[id] ?? 0), 0);

/** The price of them all, or null while one has none. */
export const batchCost = (items: readonly { id: string }[], quotes: Quotes): number | null =>
  items.every(({ id }) => id in quotes) ? sumQuotes(items, quotes) : null;
