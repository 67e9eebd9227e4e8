import { IconCheck } from '../controls/Icons.tsx';
import styles from './ClipThumb.module.css';
import { useFirstFrame } from './useFirstFrame.ts';
import { useSeen } from './useSeen.ts';

/** A small portrait of a video's first frame. `done`: what was to be made of it is finished. */
export function ClipThumb({ path, done }: { path: string; done: boolean }) {
  // Frames are made on demand: a folder of hundreds must not ask for all of them at once.
  const [ref, seen] = useSeen<HTMLSpanElement>();
  const frame = useFirstFrame(seen ? path : null);
  return (
    <span ref={ref} className={styles.thumb} data-done={done || undefined}>
      {frame && <img src={frame} alt="" draggable={false} />}
      {done && (
        <span className={styles.mark}>
          <IconCheck size={9} />
        </span>
      )}
    </span>
  );
}
