import type { ComponentProps, ReactNode } from 'react';
import styles from './Chips.module.css';

/** Small buttons that wrap; with `columns` they share the width evenly. */
export const Chips = ({ columns, children }: { columns?: number; children: ReactNode }) => (
  <div
    className={columns ? styles.grid : styles.chips}
    style={columns ? { gridTemplateColumns: `repeat(${columns}, auto)` } : undefined}
  >
    {children}
  </div>
);

export const Chip = ({ pressed, ...button }: ComponentProps<'button'> & { pressed?: boolean }) => (
  <button type="button" className={styles.chip} aria-pressed={pressed} {...button} />
);
