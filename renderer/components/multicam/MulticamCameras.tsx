/*
 * Lists the session's cameras with their first frames and lets the user remove one or add more.
 * Both actions go to the multicam store, and the message either one answers with appears below the
 * tile.
 */
import { useState } from 'react';
import { MULTICAM_MIN_CAMERAS } from '../../../shared/multicam/limits.ts';
import { basename } from '../../lib/format/basename.ts';
import { useMulticam } from '../../store/multicam/useMulticam.ts';
import { Button } from '../controls/Button.tsx';
import { IconX } from '../controls/Icons.tsx';
import { DropTile } from '../files/DropTile.tsx';
import { CameraPicture } from './CameraPicture.tsx';
import styles from './MulticamCameras.module.css';

/** The cameras of the session, in their order. */
export function MulticamCameras() {
  // The path is the key of each list entry, so a file may stand in this list only once.
  const cameras = useMulticam((state) => state.cameras);
  // removeCamera goes by position, not by path. Its button is drawn only above the minimum, so
  // removing here can reach MULTICAM_MIN_CAMERAS but not go below it.
  const { addCameras, removeCamera } = useMulticam.getState();
  // Each add or remove overwrites it, so a null answer clears the message of the attempt before.
  const [error, setError] = useState<string | null>(null);
  return (
    <div className={styles.cameras}>
      <ol>
        {cameras.map((path, index) => {
          const name = basename(path);
          return (
            <li key={path}>
              <CameraPicture path={path} number={index + 1} />
              <span className={styles.name} title={path}>
                {name}
              </span>
              {cameras.length > MULTICAM_MIN_CAMERAS && (
                <Button
                  look="icon"
                  className={styles.remove}
                  aria-label={`Remove camera ${index + 1}, ${name}`}
                  title="Remove this camera"
                  onClick={() => setError(removeCamera(index))}
                >
                  <IconX size={12} />
                </Button>
              )}
            </li>
          );
        })}
      </ol>
      <DropTile size="compact" label="Add a camera" onPaths={(paths) => setError(addCameras(paths))} />
      {error && <p role="alert">{error}</p>}
    </div>
  );
}
