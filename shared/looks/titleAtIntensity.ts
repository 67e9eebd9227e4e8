import type { TitleIntensity } from '../records/looks.ts';

/** A longer title leaves no room for a hook in front of it. */
const SHORT_LINE = 40;

/** An accurate title, made as loud as the intensity asks. The stage and the engine both use it, so they agree. */
export function titleAtIntensity(accurate: string, intensity: TitleIntensity = 'accurate'): string {
  const line = accurate.replace(/[.!…\s]+$/, '');
  if (intensity === 'accurate' || line === '') return accurate;
  if (intensity === 'exaggerated') return `${line}!`;
  return line.length <= SHORT_LINE ? `You won't believe this: ${line}!` : `${line}!!!`;
}
