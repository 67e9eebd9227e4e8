/*
 * Offers a drop tile for the first cameras and, once there is one, a tile for another. The two
 * have different keys, so React builds a new tile at the change instead of carrying over the state
 * of the old one.
 */
import { useState } from 'react';
import { askToAddCameras, takeFirstCameras } from '../../store/multicam/rigQuestions.ts';
import { useMulticam } from '../../store/multicam/useMulticam.ts';
import { DropTile } from '../files/DropTile.tsx';
import { EmptyScreen } from '../files/EmptyScreen.tsx';
import { CamerasIcon } from '../files/FileIcons.tsx';

/** Multi-cam until it has two cameras to cut between. */
export function MulticamDrop() {
  // Selects a boolean, so a further camera doesn't draw this again.
  const hasCamera = useMulticam((state) => state.cameras.length > 0);
  // The first drop answers at once, a later one through a promise; both put their answer here.
  const [error, setError] = useState<string | null>(null);
  return (
    <EmptyScreen error={error}>
      {hasCamera ? (
        <DropTile
          key="more"
          label="Add another camera"
          icon={<CamerasIcon size={20} />}
          onPaths={(paths) => askToAddCameras(paths).then(setError)}
        />
      ) : (
        <DropTile
          key="first"
          label="Drop your cameras"
          note="Several recordings of the same session"
          icon={<CamerasIcon size={20} />}
          onPaths={(paths) => setError(takeFirstCameras(paths))}
        />
      )}
    </EmptyScreen>
  );
}
