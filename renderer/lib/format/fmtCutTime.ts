const twoDigits = (n: number): string => String(n).padStart(2, '0');

/** To the hundredth of a second: "1:15.46". */
export function fmtCutTime(sec: number): string {
  const hundredths = Math.max(0, Math.round(sec * 100));
  const seconds = Math.floor(hundredths / 100);
  return `${Math.floor(seconds / 60)}:${twoDigits(seconds % 60)}.${twoDigits(hundredths % 100)}`;
}
