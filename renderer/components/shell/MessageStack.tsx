import type { ReactNode } from 'react';
import styles from './MessageStack.module.css';

/** Messages that float above the dock; the space between them lets clicks through. */
export const MessageStack = ({ children }: { children: ReactNode }) => (
  <div className={styles.stack}>{children}</div>
);
