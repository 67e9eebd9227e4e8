import styles from './Transcript.module.css';
import { TranscriptBox } from './TranscriptBox.tsx';
import type { TranscriptProps } from './transcriptProps.ts';

/** A transcript; `note` says why its words can't be edited. */
export const TranscriptPanel = ({ note, ...box }: TranscriptProps & { note?: string | null }) => (
  <div className={styles.panel}>
    {note && (
      <p role="note" className={styles.note}>
        {note}
      </p>
    )}
    <TranscriptBox {...box} />
  </div>
);
