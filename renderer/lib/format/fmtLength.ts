import { fmtDuration } from './fmtDuration.ts';

/** The length of a file: "4:05", or with hours "1:04:05". */
export function fmtLength(seconds: number): string {
  const whole = Math.max(0, Math.round(seconds));
  const hours = Math.floor(whole / 3600);
  return hours > 0 ? `${hours}:${fmtDuration(whole % 3600).padStart(5, '0')}` : fmtDuration(whole);
}
