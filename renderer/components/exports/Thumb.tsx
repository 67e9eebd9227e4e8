import { useEffect, useState } from 'react';
import { lumvex } from '../../../bridge/client.ts';
import styles from './Thumb.module.css';

/** The first frame of an exported file, asked for anew: the file may be gone. */
export function Thumb({ path }: { path: string }) {
  const [frame, setFrame] = useState<string | null | undefined>();
  useEffect(() => {
    let isWanted = true;
    setFrame(undefined);
    void lumvex()
      .firstFrame(path)
      .catch(() => null)
      .then((url) => {
        if (isWanted) setFrame(url);
      });
    return () => {
      isWanted = false;
    };
  }, [path]);
  return (
    <span className={styles.thumb} style={frame ? { backgroundImage: `url("${frame}")` } : undefined}>
      {frame === null && 'Missing'}
    </span>
  );
}
