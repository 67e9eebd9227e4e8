/*
 * Lays the session's cameras out in a grid, each with its first frame, its number counted from 1
 * and its file name.
 */
import type { CSSProperties } from 'react';
import { basename } from '../../lib/format/basename.ts';
import { useMulticam } from '../../store/multicam/useMulticam.ts';
import { CameraPicture } from './CameraPicture.tsx';
import styles from './CameraWall.module.css';

/** The session's cameras side by side, as large as they fit. */
export function CameraWall() {
  const cameras = useMulticam((state) => state.cameras);
  // The smallest square that holds them all: 4 cameras give 2 columns, 5 give 3 because the root
  // is about 2.24.
  const columns = Math.ceil(Math.sqrt(cameras.length));
  return (
    <div className={styles.wall}>
      <ol style={{ '--columns': columns } as CSSProperties}>
        {cameras.map((path, index) => (
          <li key={path}>
            <CameraPicture path={path} number={index + 1} />
            <span title={path}>{basename(path)}</span>
          </li>
        ))}
      </ol>
    </div>
  );
}
