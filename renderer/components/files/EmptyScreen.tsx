import type { ReactNode } from 'react';
import styles from './EmptyScreen.module.css';
import { FirstRun } from './FirstRun.tsx';

/** The centre of a mode that has nothing to work on yet: the tiles that change that. */
export const EmptyScreen = ({ error, children }: { error?: string | null; children: ReactNode }) => (
  <div className={styles.screen}>
    <div className={styles.inner}>
      <FirstRun />
      <div className={styles.tiles}>{children}</div>
      {error && <p role="alert">{error}</p>}
    </div>
  </div>
);
