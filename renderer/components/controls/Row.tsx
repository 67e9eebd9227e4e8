import type { ReactNode } from 'react';
import styles from './Row.module.css';

/** A setting: its name, and its control at the end of the line. */
export const Row = ({
  label,
  title,
  children,
}: {
  label: ReactNode;
  title?: string;
  children: ReactNode;
}) => (
  <div className={styles.row} title={title}>
    <span>{label}</span>
    <div className={styles.control}>{children}</div>
  </div>
);
