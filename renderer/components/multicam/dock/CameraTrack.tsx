import { useMemo } from 'react';
import { basename } from '../../../lib/format/basename.ts';
import { fmtDuration } from '../../../lib/format/fmtDuration.ts';
import { paletteColor } from '../../../lib/framing/speakerColors.ts';
import { paintWashes } from '../../../lib/multicam/dock/paintShots.ts';
import { trackMedia } from '../../../lib/multicam/dock/trackMedia.ts';
import { BOUNDARY_NUDGE_SEC, type CutBoundary } from '../../../lib/multicam/mix/moveBoundary.ts';
import { soundIndex } from '../../../lib/multicam/rig/cameraChecks.ts';
import { TRACK_H } from '../../../lib/timeline/dockHeights.ts';
import { WAVE_BAND } from '../../../lib/timeline/media/paintMedia.ts';
import { mediaSlices } from '../../../lib/timeline/mediaSlices.ts';
import { startCutMove } from '../../../store/multicam/trackGestures.ts';
import { useMulticam } from '../../../store/multicam/useMulticam.ts';
import { useResolvedWide } from '../../../store/multicam/useResolvedWide.ts';
import { useInSight } from '../../controls/useInSight.ts';
import { useDock } from '../../timeline/dockContext.ts';
import { Filmstrip } from '../../timeline/media/Filmstrip.tsx';
import { Waveform } from '../../timeline/media/Waveform.tsx';
import { TrackRow } from '../../timeline/TrackRow.tsx';
import { usePressGesture } from '../../timeline/usePressGesture.ts';
import { useSelectedRow } from '../../timeline/useSelectedRow.ts';
import { EdgeHandle } from './EdgeHandle.tsx';
import type { TrackProps } from './MulticamTrack.tsx';
import { ShotLayer } from './ShotLayer.tsx';
import styles from './Tracks.module.css';

interface CameraTrackProps extends TrackProps {
  index: number;
  /** The cuts in view that can be moved. */
  cuts: readonly CutBoundary[];
}

function CameraPictures({ analysis, index, shots, selected }: TrackProps & { index: number }) {
  const camera = analysis.cameras[index]!;
  const { scale, widthPx, durationSec } = useDock();
  const probedSec = useMulticam((state) => state.cameraDurations[camera.path]);
  const isHeard = soundIndex(analysis) === index;
  const files = useMemo(
    () =>
      trackMedia(camera, probedSec, durationSec).map(({ offsetSec, ...file }) => ({
        ...file,
        scale: { ...scale, offsetSec: scale.offsetSec + offsetSec },
        slices: mediaSlices([{ at: -offsetSec, start: 0, end: file.durationSec }], scale, widthPx),
      })),
    [camera, probedSec, durationSec, scale, widthPx],
  );

  return (
    <>
      {files.map((file) => (
        <Filmstrip key={file.path} {...file} />
      ))}
      {/* The sound camera is heard throughout, so its waveform is never dimmed. */}
      <ShotLayer
        height={isHeard ? Math.round(TRACK_H * (1 - WAVE_BAND)) : TRACK_H}
        selected={selected}
        paint={(canvas) => paintWashes(canvas, shots, index)}
      />
      {isHeard && files.map((file) => <Waveform key={file.path} {...file} />)}
    </>
  );
}

/** One camera's pictures, lit where it is on air. A click takes the camera. */
export function CameraTrack({ cuts, ...track }: CameraTrackProps) {
  const { analysis, index } = track;
  const camera = analysis.cameras[index]!;
  const { scrubTo } = useDock();
  const row = useSelectedRow(track.selected?.camera === index);
  const isWide = useResolvedWide() === index;
  const beginPress = usePressGesture();
  // Most cameras are scrolled away: painting them would slow every zoom, and decoding them hold up the others' pictures.
  const [pictures, isInSight] = useInSight<HTMLDivElement>();

  return (
    <TrackRow
      ref={row}
      className={styles.camera}
      data-track={`camera-${index + 1}`}
      onPointerDown={(event) =>
        beginPress(event, {
          onMove: ({ clientX }) => scrubTo(clientX),
          onClick: () => useMulticam.getState().take(index),
        })
      }
    >
      <div ref={pictures} className={styles.pictures} aria-hidden="true">
        {isInSight && <CameraPictures {...track} />}
      </div>
      <span className={styles.label}>
        <i style={{ background: paletteColor(index) }} />
        {basename(camera.path)} · {isWide ? 'wide' : 'close-up'}
      </span>
      {cuts.map(
        ({ index: shot, at, before, after }) =>
          (before === index || after === index) && (
            <EdgeHandle
              // Not keyed by its time: it would lose the focus with every move.
              key={shot}
              className={styles.cut}
              aria-label={`Cut at ${fmtDuration(at)} · ${after === index ? 'to' : 'from'} camera ${index + 1}`}
              title={`Cut at ${fmtDuration(at)} — drag, or use the arrow keys, to move it`}
              sec={at}
              stepSec={BOUNDARY_NUDGE_SEC}
              startGesture={() => startCutMove(at)}
            />
          ),
      )}
    </TrackRow>
  );
}
