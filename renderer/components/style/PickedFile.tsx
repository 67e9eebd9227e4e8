import type { ReactNode } from 'react';
import { basename } from '../../lib/format/basename.ts';
import styles from './StylePanel.module.css';

interface PickedFileProps {
  icon: ReactNode;
  path: string;
  note?: string;
  /** The link buttons that replace or remove it. */
  children: ReactNode;
}

/** A file or folder that a setting uses. */
export const PickedFile = ({ icon, path, note, children }: PickedFileProps) => (
  <div className={styles.file}>
    <span className={styles.fileIcon}>{icon}</span>
    <div>
      <strong className={styles.cutShort} title={path}>
        {basename(path)}
      </strong>
      {note && <p className={styles.note}>{note}</p>}
      <div className={styles.links}>{children}</div>
    </div>
  </div>
);
