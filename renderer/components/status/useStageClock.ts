import { useEffect, useRef, useState } from 'react';
import { EtaEstimator, etaLabel } from '../../lib/runs/eta.ts';

interface StageSample {
  pct: number;
  startedAt?: number | null;
}

/** Ticks once a second while a job runs: the time for its rows, and how long it still takes. */
export function useStageClock(busy: boolean, sample: () => StageSample): { now: number; eta: string | null } {
  const [now, setNow] = useState(() => Date.now());
  const [left, setLeft] = useState<number | null>(null);
  const latest = useRef(sample);
  latest.current = sample;

  useEffect(() => {
    if (!busy) return;
    const estimator = new EtaEstimator();
    const timer = setInterval(() => {
      const time = Date.now();
      const { pct, startedAt } = latest.current();
      setNow(time);
      setLeft(estimator.update(startedAt ? (time - startedAt) / 1000 : 0, pct));
    }, 1000);
    return () => {
      clearInterval(timer);
      setLeft(null);
    };
  }, [busy]);

  return { now, eta: busy ? etaLabel(left) : null };
}
