import { useEffect } from 'react';
import { MULTICAM_MIN_CAMERAS } from '../../../shared/multicam/limits.ts';
import type { MulticamAnalysis } from '../../../shared/records/multicam.ts';
import { fmtDuration } from '../../lib/format/fmtDuration.ts';
import { applyOverrides } from '../../lib/multicam/mix/overrides.ts';
import { isBusy, showsMixer } from '../../store/multicam/multicamState.ts';
import { useMulticam } from '../../store/multicam/useMulticam.ts';
import { CamerasIcon } from '../files/FileIcons.tsx';
import { MulticamDrop } from './MulticamDrop.tsx';
import { MulticamProgress } from './MulticamProgress.tsx';
import styles from './MulticamView.module.css';
import { useMulticamClockOwner } from './mixer/clockHooks.ts';
import { MixerStage } from './mixer/MixerStage.tsx';

function Mix({ analysis }: { analysis: MulticamAnalysis }) {
  const shots = useMulticam(({ overrides }) => applyOverrides(analysis.shots, overrides));
  const length = fmtDuration(analysis.masterSpan.end);
  return (
    <div className={styles.room}>
      <section className={styles.mix}>
        <header>
          <h2>Preview &amp; mix</h2>
          <span className="num">
            {shots.length === 1 ? `one angle held for ${length}` : `${shots.length} shots over ${length}`}
          </span>
        </header>
        <MixerStage analysis={analysis} />
      </section>
    </div>
  );
}

const NextStep = ({ cameraCount }: { cameraCount: number }) => (
  <div className={styles.next}>
    <i>
      <CamerasIcon size={20} />
    </i>
    <h2>{cameraCount} cameras, ready to cut</h2>
    <p>
      Press <b>Analyse cameras</b> to line them up by their sound and cut to whoever is speaking. You can
      change every shot afterwards.
    </p>
  </div>
);

/** The centre of Multi-cam: the drop tiles, a run's progress, or the mixer. */
export function MulticamView() {
  const cameras = useMulticam((state) => state.cameras);
  const extraFiles = useMulticam((state) => state.extraFiles);
  const analysis = useMulticam((state) => state.analysis);
  const status = useMulticam((state) => state.status);
  const hasMixer = useMulticam(showsMixer);
  useMulticamClockOwner(analysis);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them may make a saved plan worth reading.
  useEffect(() => void useMulticam.getState().restoreAnalysis(), [cameras, extraFiles, analysis, status]);

  if (cameras.length < MULTICAM_MIN_CAMERAS) return <MulticamDrop />;
  const hasProgress = isBusy({ status }) || status === 'error';
  return (
    <div className={styles.view}>
      {hasProgress && <MulticamProgress cameraCount={cameras.length} />}
      {hasMixer && analysis ? (
        <Mix analysis={analysis} />
      ) : (
        !hasProgress && <NextStep cameraCount={cameras.length} />
      )}
    </div>
  );
}
