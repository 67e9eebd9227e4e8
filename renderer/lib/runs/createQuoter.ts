import { api } from '../api/api.ts';
import { buildQuotes, distinctQuoteInputs, type QuotedClip, type QuoteInput, type Quotes } from './quotes.ts';

const QUOTE_RETRY_MS = 5000;

interface Quoter {
  /** Only the newest refresh writes its prices, and only it tries again after a failure. */
  refresh(): Promise<void>;
  /** Drops the answers under way and the waiting retry. */
  cancel(): void;
}

const priceOf = ({ key, ...question }: QuoteInput): Promise<[string, number | null]> =>
  api.estimate({ mode: 'edit', ...question }).then(
    ({ totalTokens }) => [key, totalTokens],
    () => [key, null],
  );

/** Prices a batch of exports with one request for each distinct question. */
export function createQuoter(
  clipsToPrice: () => readonly QuotedClip[],
  write: (quotes: Quotes) => void,
): Quoter {
  let quoteEpoch = 0;
  let retry: ReturnType<typeof setTimeout> | undefined;

  function cancel(): void {
    quoteEpoch += 1;
    clearTimeout(retry);
  }

  async function refresh(): Promise<void> {
    cancel();
    const epoch = quoteEpoch;
    const clips = clipsToPrice();
    const prices = await Promise.all(distinctQuoteInputs(clips).map(priceOf));
    if (epoch !== quoteEpoch) return;
    // What came back to the list meanwhile would lose its price until the list is priced anew, in a moment.
    if (clipsToPrice().some(({ id }) => !clips.some((clip) => clip.id === id))) return;
    write(buildQuotes(clips, new Map(prices)));
    if (prices.some(([, tokens]) => tokens === null)) retry = setTimeout(refresh, QUOTE_RETRY_MS);
  }

  return { refresh, cancel };
}
