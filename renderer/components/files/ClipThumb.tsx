import { IconCheck } from '../controls/Icons.tsx';
import styles from './ClipThumb.module.css';
import { useFirstFrame } from './useFirstFrame.ts';

/** A small portrait of a video's first frame. `done`: what was to be made of it is finished. */
export function ClipThumb({ path, done }: { path: string; done: boolean }) {
  const frame = useFirstFrame(path);
  return (
    <span className={styles.thumb} data-done={done || undefined}>
      {frame && <img src={frame} alt="" draggable={false} />}
      {done && (
        <span className={styles.mark}>
          <IconCheck size={9} />
        </span>
      )}
    </span>
  );
}
