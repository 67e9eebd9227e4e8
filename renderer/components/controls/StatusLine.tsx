import styles from './StatusLine.module.css';

export interface Status {
  kind: 'ok' | 'err';
  text: string;
}

/** How the last action of a form went. */
export const StatusLine = ({ status }: { status: Status | null }) =>
  status && (
    <p role={status.kind === 'err' ? 'alert' : 'status'} className={styles[status.kind]}>
      {status.text}
    </p>
  );
