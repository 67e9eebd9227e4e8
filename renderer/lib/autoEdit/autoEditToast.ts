import { plural } from '../format/plural.ts';
/** What a run did. */
export interface AutoEditSummary {
  /** New holes. */
  removed: number;
  /** Lost from the finished video. */
  seconds: number;
  /** New zooms. */
  zooms: number;
  /** The service couldn't be asked for false starts. */
  aiFailed: boolean;
  /** No word was cut. */
  pausesOnly: boolean;
}

function secondsLost(seconds: number): string {
  if (seconds < 0.05) return '';
  const tenths = Math.round(seconds * 10) / 10;
  return `−${tenths < 1 ? tenths.toFixed(1) : Math.round(seconds)} s`;
}

function headline({ removed, seconds, pausesOnly }: AutoEditSummary): string {
  const lost = secondsLost(seconds);
  if (removed === 0) return lost ? `Trimmed ${lost}` : 'Nothing to remove';
  const what = pausesOnly
    ? plural(removed, 'pause', 'pauses')
    : plural(removed, 'stutter or pause', 'stutters and pauses');
  return lost ? `Removed ${what} (${lost})` : `Removed ${what}`;
}

export const autoEditToast = (summary: AutoEditSummary): string =>
  [
    headline(summary),
    summary.zooms > 0 && plural(summary.zooms, 'zoom', 'zooms'),
    summary.aiFailed && "Couldn't check for false starts",
  ]
    .filter(Boolean)
    .join(' · ');
