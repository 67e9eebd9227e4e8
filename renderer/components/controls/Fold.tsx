import type { ReactNode } from 'react';
import styles from './Fold.module.css';

interface FoldProps {
  label: string;
  open: boolean;
  onToggle(open: boolean): void;
  children: ReactNode;
}

/** A heading that shows and hides the rows after it. */
export const Fold = ({ label, open, onToggle, children }: FoldProps) => (
  <>
    <button type="button" className={styles.fold} aria-expanded={open} onClick={() => onToggle(!open)}>
      <span aria-hidden="true">{open ? '▾' : '▸'}</span>
      {label}
    </button>
    {open && children}
  </>
);
