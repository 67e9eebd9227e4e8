import { useMemo } from 'react';
import type { MulticamAnalysis } from '../../../../shared/records/multicam.ts';
import { fmtDuration } from '../../../lib/format/fmtDuration.ts';
import { multicamDockState } from '../../../lib/multicam/dock/multicamDockState.ts';
import { cutBoundaries } from '../../../lib/multicam/mix/moveBoundary.ts';
import { applyOverrides, shotAt, shotsWithin } from '../../../lib/multicam/mix/overrides.ts';
import { multicamPlayback } from '../../../lib/multicam/mixer/multicamTransport.ts';
import { windowCacheKey } from '../../../lib/timeline/rememberedViews.ts';
import { hasShots } from '../../../store/multicam/multicamState.ts';
import { useMulticam } from '../../../store/multicam/useMulticam.ts';
import { Button } from '../../controls/Button.tsx';
import { useDock } from '../../timeline/dockContext.ts';
import { TimelineDock } from '../../timeline/TimelineDock.tsx';
import { CameraTrack } from './CameraTrack.tsx';
import { MulticamTrack } from './MulticamTrack.tsx';
import { MAX_ADJUSTABLE_SHOTS } from './ShotLayer.tsx';
import styles from './Tracks.module.css';

function MulticamToolbar() {
  const { durationSec } = useDock();
  const trimStart = useMulticam((state) => state.trimStart);
  const trimEnd = useMulticam((state) => state.trimEnd);
  const [from, to] = [trimStart ?? 0, trimEnd ?? durationSec];
  return (
    <>
      <span className={`${styles.readout} num`}>
        {fmtDuration(from)} – {fmtDuration(to)} · {fmtDuration(to - from)} long
      </span>
      {(trimStart !== null || trimEnd !== null) && (
        <Button
          look="link"
          title="Go back to using the whole recording. You can undo this."
          onClick={useMulticam.getState().clearTrim}
        >
          Whole recording
        </Button>
      )}
    </>
  );
}

function MulticamTracks({ analysis }: { analysis: MulticamAnalysis }) {
  const { from, to } = useDock().window;
  const applied = useMulticam((state) => applyOverrides(analysis.shots, state.overrides));
  const selectedAt = useMulticam((state) => state.selectedAt);
  const boundaries = useMemo(() => cutBoundaries(applied), [applied]);
  const shots = shotsWithin(applied, from, to);
  const cuts =
    shots.length > MAX_ADJUSTABLE_SHOTS ? [] : boundaries.filter(({ at }) => at >= from && at <= to);
  const track = { analysis, shots, selected: selectedAt === null ? undefined : shotAt(applied, selectedAt) };
  return (
    <>
      <MulticamTrack {...track} />
      {analysis.cameras.map(({ id }, index) => (
        <CameraTrack key={id} {...track} index={index} cuts={cuts} />
      ))}
    </>
  );
}

export function MulticamDock() {
  const analysis = useMulticam((state) => state.analysis);
  const status = multicamDockState(
    useMulticam((state) => state.cameras.length),
    useMulticam(hasShots),
    useMulticam((state) => state.status),
  );
  const durationSec = analysis?.masterSpan.end ?? 0;
  const source = analysis?.cameras.map(({ id }) => id).join('+') ?? null;
  return (
    <TimelineDock
      source={{ durationSec, status, cacheKey: windowCacheKey({ mode: 'multicam', source, durationSec }) }}
      playback={multicamPlayback}
      kept="first"
      tools={<MulticamToolbar />}
    >
      {analysis && <MulticamTracks analysis={analysis} />}
    </TimelineDock>
  );
}
