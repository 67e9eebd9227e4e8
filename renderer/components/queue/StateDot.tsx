/*
 * Draws an empty element whose style class is named by the state.
 */
import styles from './StateDot.module.css';

type ClipState = 'ready' | 'done' | 'failed';

export const StateDot = ({ state }: { state: ClipState }) => <i className={styles[state]} />;
