import styles from './TranscriptEmpty.module.css';

/** Says why there are no words to read. */
export const TranscriptEmpty = ({ text }: { text: string }) => <p className={styles.text}>{text}</p>;
