import type { ReactNode } from 'react';
import styles from './Group.module.css';

interface GroupProps {
  label: string;
  title?: string;
  /** At the end of the heading's line. */
  action?: ReactNode;
  children?: ReactNode;
}

/** Settings that belong together, under their heading. */
export const Group = ({ label, title, action, children }: GroupProps) => (
  <section className={styles.group}>
    <header title={title}>
      <h3>{label}</h3>
      {action}
    </header>
    {children}
  </section>
);
