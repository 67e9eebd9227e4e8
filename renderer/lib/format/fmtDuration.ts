import { roundHalfUp } from '../../../shared/framing/rounding.ts';

/** Formats seconds as m:ss; an invalid length counts as zero. */
export function fmtDuration(seconds: number): string {
  const whole = Number.isFinite(seconds) ? Math.max(0, roundHalfUp(seconds)) : 0;
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`;
}
