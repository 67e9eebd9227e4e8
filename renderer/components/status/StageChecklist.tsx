/*
 * Draws a job's title, its ordered stages, a progress bar and optional notes, all from props and
 * without state of its own. A stage shows its elapsed time only when it is done or failed and a
 * time is known.
 */
import type { ReactNode } from 'react';
import { clamp } from '../../../shared/general/clamp.ts';
import { fmtElapsed } from '../../lib/runs/eta.ts';
import type { StageRow } from '../../lib/runs/stageRows.ts';
import styles from './StageChecklist.module.css';

interface StageChecklistProps {
  title: string;
  rows: readonly StageRow[];
  /** 0 to 1 */
  pct: number;
  eta?: string | null;
  /**
   * This and the hint are each wrapped in a paragraph, so they suit inline content; the footer is
   * placed as it is.
   */
  aside?: ReactNode;
  hint?: ReactNode;
  footer?: ReactNode;
  className?: string;
}

/** The progress card of every long job. */
export function StageChecklist({
  title,
  rows,
  pct,
  eta,
  aside,
  hint,
  footer,
  className,
}: StageChecklistProps) {
  // NaN becomes 0 before the clamp. A share of 0.426 draws the bar 42.6% wide and announces 43,
  // while 1.2 is held at 100.
  const done = clamp(pct || 0, 0, 1);
  return (
    <section aria-live="polite" className={className ? `${styles.card} ${className}` : styles.card}>
      <header className={styles.head}>
        <h2>{title}</h2>
        {eta && <span className={styles.eta}>{eta}</span>}
      </header>
      <ol className={styles.rows}>
        {rows.map(({ key, label, state, elapsedSec }) => (
          <li key={key} className={styles[state]} aria-current={state === 'current' ? 'step' : undefined}>
            <i className={styles.dot} />
            <span>{label}</span>
            {elapsedSec !== null && (state === 'done' || state === 'failed') && (
              <time className="num">{fmtElapsed(elapsedSec)}</time>
            )}
          </li>
        ))}
      </ol>
      <div
        className={styles.bar}
        role="progressbar"
        aria-label={title}
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={Math.round(done * 100)}
      >
        <i style={{ width: `${done * 100}%` }} />
      </div>
      {aside && <p>{aside}</p>}
      {hint && <p className={styles.hint}>{hint}</p>}
      {footer}
    </section>
  );
}
