export function tokensHandedBack(refunded: number | null | undefined): string | null {
  if (!refunded || refunded < 0) return null;
  return `${refunded} token${refunded === 1 ? ' was' : 's were'} handed back.`;
}

/** The sentence, followed by the refund when there was one. */
export const withRefund = (sentence: string, refunded: number | null | undefined): string =>
  [sentence, tokensHandedBack(refunded)].filter(Boolean).join(' ');

export const failedExportsAdvice = (failed: readonly { refunded?: number | null }[]): string =>
  withRefund(
    `${failed.length} clip${failed.length === 1 ? '' : 's'} did not export.`,
    failed.reduce((sum, { refunded }) => sum + (refunded ?? 0), 0),
  );
