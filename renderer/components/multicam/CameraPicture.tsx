/*
 * Draws the camera's number at once and adds its picture as soon as useFirstFrame has one for the
 * path.
 */
import { useFirstFrame } from '../files/useFirstFrame.ts';
import styles from './CameraPicture.module.css';

/** A camera's first frame with the camera's number. */
export function CameraPicture({ path, number }: { path: string; number: number }) {
  const frame = useFirstFrame(path);
  return (
    <span className={styles.picture}>
      {frame && <img src={frame} alt="" draggable={false} />}
      <b className="num">{number}</b>
    </span>
  );
}
