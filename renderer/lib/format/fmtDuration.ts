import { roundHalfUp } from '../../../shared/framing/rounding.ts';

/** Minutes, a colon and two-digit seconds; what isn't a length reads as none. */
export function fmtDuration(seconds: number): string {
  const whole = Number.isFinite(seconds) ? Math.max(0, roundHalfUp(seconds)) : 0;
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`;
}
