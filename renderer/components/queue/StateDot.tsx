import styles from './StateDot.module.css';

export type ClipState = 'ready' | 'done' | 'failed';

export const StateDot = ({ state }: { state: ClipState }) => <i className={styles[state]} />;
