import styles from './StatusLine.module.css';

export interface Status {
  kind: 'ok' | 'err';
  text: string;
}

/** Below a long list nobody would see it. */
const bringIntoView = (line: HTMLElement | null): void => line?.scrollIntoView({ block: 'nearest' });

/** How the last action of a form went. */
export const StatusLine = ({ status }: { status: Status | null }) =>
  status && (
    <p
      key={status.text}
      ref={bringIntoView}
      role={status.kind === 'err' ? 'alert' : 'status'}
      className={styles[status.kind]}
    >
      {status.text}
    </p>
  );
