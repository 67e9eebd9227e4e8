import type { ActionState } from '../../runs/actionState.ts';
import { primaryAction } from '../../runs/primaryAction.ts';
import type { AnalysisOffer } from './pricing.ts';

/** What stands in for the price while a drive is away; null when nothing is wrong with it. */
export function driveTrouble(offer: AnalysisOffer | null, unreadableHint: string): ActionState | null {
  const retry = { kind: 'retry', cost: null, enabled: true } as const;
  if (offer?.unreadable) return { ...retry, label: 'Check drive', hint: unreadableHint };
  if (!offer || offer.missing === null) return null;
  const camera = offer.missing + 1;
  const hint = `Camera ${camera}'s file can't be read right now. Reconnect its drive, then press to check again.`;
  return { ...retry, label: `Reconnect camera ${camera}`, hint };
}

/** The button under a camera that has no preview and whose own files don't play. */
export const previewRebuild = (
  { offer, offerFailed }: { offer: AnalysisOffer | null; offerFailed: boolean },
  balance: number,
): ActionState =>
  driveTrouble(
    offer,
    "The drive would not give back these cameras' saved analysis. Check the drive, then press to try again.",
  ) ??
  primaryAction({
    offer: { label: 'Rebuild preview', cost: offer?.cost ?? null },
    costFailed: offerFailed,
    balance,
    explain: "Makes this camera's preview again from its files.",
  });
