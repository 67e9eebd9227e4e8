/*
 * Shows one line of text: the problem if there is one, else how much of the video is prepared,
 * else nothing.
 */
import type { StageMedia } from '../../lib/media/stageMedia.ts';
import styles from './StageNote.module.css';

/** Why the clip on stage doesn't play, or not yet. */
export function StageNote({ preparing, problem }: StageMedia) {
  if (problem !== null)
    return (
      <p role="status" className={styles.note}>
        {problem}
      </p>
    );
  if (preparing === null) return null;
  // Rounding down keeps 0.999 at 99%, so the note doesn't claim 100% early.
  return (
    <p className={`${styles.note} ${styles.waiting}`}>
      Getting this video ready to play… <span className="num">{Math.floor(preparing * 100)}%</span>
    </p>
  );
}
