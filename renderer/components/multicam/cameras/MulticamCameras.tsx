import { useState } from 'react';
import { MULTICAM_MIN_CAMERAS } from '../../../../shared/multicam/limits.ts';
import { rigOf } from '../../../../shared/multicam/rig.ts';
import { isBusy } from '../../../store/multicam/multicamState.ts';
import { askToAddCameras, askToReplaceCameras } from '../../../store/multicam/rigQuestions.ts';
import { useMulticam } from '../../../store/multicam/useMulticam.ts';
import { Button } from '../../controls/Button.tsx';
import { StatusLine } from '../../controls/StatusLine.tsx';
import { DropTile } from '../../files/DropTile.tsx';
import styles from './Cameras.module.css';
import { MulticamCameraCard } from './MulticamCameraCard.tsx';

/** The cameras of the session, in their order. */
export function MulticamCameras() {
  const cameras = useMulticam((state) => state.cameras);
  const extraFiles = useMulticam((state) => state.extraFiles);
  const warnings = useMulticam((state) => state.analysis?.warnings);
  const busy = useMulticam(isBusy);
  const [error, setError] = useState<string | null>(null);
  return (
    <div className={styles.cameras}>
      <ol className={styles.cards}>
        {rigOf(cameras, extraFiles).map((files, index) => (
          <MulticamCameraCard key={files[0]} index={index} files={files} onAnswer={setError} />
        ))}
      </ol>
      {warnings?.map((warning) => (
        <p key={warning} role="status" className={styles.note}>
          {warning}
        </p>
      ))}
      {!busy && cameras.length >= MULTICAM_MIN_CAMERAS && (
        <DropTile
          size="compact"
          label="Add a camera"
          onPaths={(paths) => askToAddCameras(paths).then(setError)}
        />
      )}
      <StatusLine status={error === null ? null : { kind: 'err', text: error }} />
      <Button
        look="link"
        title="Replace the whole camera rig with new footage"
        disabled={busy}
        onClick={() => askToReplaceCameras().then(setError)}
      >
        Replace
      </Button>
    </div>
  );
}
