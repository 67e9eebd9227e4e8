/*
 * Rebuilds an unknown value as a niche with only its checked, trimmed fields, or refuses it whole.
 */
import { isRec, isStr } from '../general/typeGuards.ts';
import type { Niche } from '../records/clipsProject.ts';
import { NICHE_MAX } from './clipsLimits.ts';

const fits = (value: unknown): value is string => isStr(value) && value.length <= NICHE_MAX;

/** What an analysis judged the clips for; null for anything else. */
export function parseNiche(value: unknown): Niche | null {
  if (!isRec(value)) return null;
  const { text, source, audience = '' } = value;
  // Lengths count before trimming, so surrounding spaces can push a text over the limit. A missing
  // audience passes as empty.
  if (!fits(text) || !text.trim() || !fits(audience)) return null;
  if (source !== 'user' && source !== 'detected') return null;
  return { text: text.trim(), source, ...(audience.trim() && { audience: audience.trim() }) };
}
