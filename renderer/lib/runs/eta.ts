const MIN_PCT = 0.05;
const MIN_ELAPSED = 5;
const ALPHA = 0.15;

/** How long a run still takes, smoothed so that the figure doesn't jump. */
export class EtaEstimator {
  smoothed: number | null = null;

  update(elapsedSec: number, pct: number): number | null {
    // Written so that a fraction that is not a number gives no estimate either.
    if (!(pct >= MIN_PCT) || elapsedSec < MIN_ELAPSED) return this.smoothed;
    const raw = Math.max(0, (elapsedSec * (1 - pct)) / pct);
    this.smoothed = this.smoothed === null ? raw : this.smoothed + ALPHA * (raw - this.smoothed);
    return this.smoothed;
  }

  reset(): void {
    this.smoothed = null;
  }
}

export function etaLabel(seconds: number | null): string | null {
  if (seconds === null) return null;
  return seconds < 60 ? 'under a minute left' : `about ${Math.floor(seconds / 60 + 0.5)} min left`;
}

export const fmtElapsed = (seconds: number): string =>
  seconds < 60 ? `${seconds}s` : `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
