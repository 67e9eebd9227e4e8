/*
 * Lays out the cameras of an analysis and decides, as the master time moves, which is on air and
 * which fills the large cell. The shots with the user's overrides applied give the camera on air,
 * unless a live punch replaces it. The feeds and the tiles are two separate lists over the same
 * grid, so a cut changes only styles and attributes. The stage also hands the word cuts to the
 * mixer clock and takes them back when it goes.
 */
import { type CSSProperties, useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { cutSpans } from '../../../../shared/cuts/cutHoles.ts';
import type { MulticamAnalysis } from '../../../../shared/records/multicam.ts';
import { basename } from '../../../lib/format/basename.ts';
import { fmtClock } from '../../../lib/format/fmtClock.ts';
import { paletteColor } from '../../../lib/framing/speakerColors.ts';
import { applyOverrides, shotAt } from '../../../lib/multicam/mix/overrides.ts';
import { reasonText } from '../../../lib/multicam/mix/shotReasons.ts';
import { shownCamera } from '../../../lib/multicam/mixer/cameraFeeds.ts';
import { liveMasterTime, setMulticamCuts } from '../../../lib/multicam/mixer/mixerClock.ts';
import { multicamPlayback } from '../../../lib/multicam/mixer/multicamTransport.ts';
import { pushPercent } from '../../../lib/multicam/mixer/slowZoom.ts';
import { useMulticam } from '../../../store/multicam/useMulticam.ts';
import { useTransportFrame } from '../../timeline/useTransportFrame.ts';
import { CameraFeed } from './CameraFeed.tsx';
import { CameraTile } from './CameraTile.tsx';
import { useAtMasterTime } from './clockHooks.ts';
import styles from './Mixer.module.css';
import { MixerControls } from './MixerControls.tsx';

/** With more cameras the tiles keep a fixed height, and their column scrolls. */
const MIXER_SCROLL_AT = 6;

/**
 * Counts up from its own mount. The stage keys it by the recording's id, so a new recording mounts
 * a new tag that starts at 0.
 */
function RecordingTag() {
  const [seconds, setSeconds] = useState(0);
  useEffect(() => {
    const startedAt = Date.now();
    // The time is measured from the start and not counted in ticks, so late timers add no drift.
    // Ticking twice a second keeps the shown second from lagging much: 1500 ms after the start
    // gives 1, 2000 ms gives 2.
    const timer = setInterval(() => setSeconds(Math.floor((Date.now() - startedAt) / 1000)), 500);
    return () => clearInterval(timer);
  }, []);
  return <span className={`${styles.recording} num`}>Recording your cuts {fmtClock(seconds)}</span>;
}

/** Every camera playing in step: the one on air large, the others as tiles to switch to. */
export function MixerStage({ analysis }: { analysis: MulticamAnalysis }) {
  const { cameras, words } = analysis;
  // An end of 0 becomes 1, so the feeds and the controls get a length above zero.
  const masterEnd = analysis.masterSpan.end || 1;
  const shots = useMulticam((state) => applyOverrides(analysis.shots, state.overrides));
  const recordingId = useMulticam((state) => state.recording?.id);
  const livePunch = useMulticam((state) => state.livePunch);
  const slowZoom = useMulticam((state) => state.slowZoom);
  const wordEdits = useMulticam((state) => state.wordEdits);
  const shot = useAtMasterTime((masterSec) => shotAt(shots, masterSec));
  // The punch comes first, then the shot at the playhead, then camera 0. It takes ?? because 0 is
  // a real camera: a punch to 0 during a shot of camera 2 must give 0, where || would give 2.
  const live = livePunch ?? shot?.camera ?? 0;
  const durations = useMulticam((state) => state.cameraDurations);
  // The camera on air may have no footage at this time, so the large picture is worked out apart
  // from it. When the two differ, live still marks the chosen tile and the status line names the
  // camera that is seen.
  const shown = useAtMasterTime((masterSec) => shownCamera(cameras, durations, live, masterSec));
  // A punch counts as manual whatever the shot beneath it says, and so does a time without a shot.
  const reason = reasonText(livePunch === null && shot ? shot.reason : 'manual');

  // The cleanup empties the list before new edits are set and on unmount, so the clock doesn't
  // keep the cuts of a stage that is gone.
  useEffect(() => {
    setMulticamCuts(cutSpans(words, wordEdits));
    return () => setMulticamCuts([]);
  }, [words, wordEdits]);

  // Without the mixer nobody could end a live mix, and no re-cut starts while one is recorded.
  useLayoutEffect(() => () => useMulticam.getState().stopRecording(liveMasterTime()), []);

  const grid = useRef<HTMLDivElement>(null);
  // Writes the zoom straight into a CSS property on the grid, which spares React a render for each
  // frame. A push of 1.23456 is written as 1.235%.
  const push = useCallback(
    (masterSec: number) => {
      // With slow zoom off this still writes 0, so that a push from before doesn't stay on the
      // picture.
      const percent = slowZoom ? pushPercent(shotAt(shots, masterSec), masterSec) : 0;
      grid.current?.style.setProperty('--push', `${percent.toFixed(3)}%`);
    },
    [slowZoom, shots],
  );
  useTransportFrame(multicamPlayback, push);

  // Six cameras still share the height; the seventh sets data-scrolls. Undefined leaves the
  // attribute out altogether.
  return (
    <div className={styles.mixer} data-scrolls={cameras.length > MIXER_SCROLL_AT || undefined}>
      <div className={styles.scroller}>
        <div ref={grid} className={styles.grid} style={{ '--rows': cameras.length } as CSSProperties}>
          {cameras.map((camera, index) => (
            // A cut only moves this box to another cell: no picture is loaded or decoded twice.
            <div
              key={camera.path}
              className={index === shown ? `${styles.feed} ${styles.program}` : styles.feed}
              style={index === shown ? undefined : { gridRow: index + 1 }}
              data-camera={index + 1}
              data-live={index === live || undefined}
            >
              <CameraFeed index={index} camera={camera} masterEnd={masterEnd} />
            </div>
          ))}
          {cameras.map(({ path }, index) => (
            <CameraTile
              key={path}
              index={index}
              name={basename(path)}
              live={index === live}
              shown={index === shown}
            />
          ))}
          <div className={`${styles.program} ${styles.tags}`}>
            <span className={styles.liveTag} style={{ background: paletteColor(live) }} title={reason.note}>
              <b>{basename(cameras[live]?.path ?? '')}</b> {reason.label}
            </span>
            {shown !== live && (
              <span role="status" className={styles.noFootage}>
                This camera wasn’t recording here. The episode shows {basename(cameras[shown]!.path)} instead.
              </span>
            )}
            {recordingId && <RecordingTag key={recordingId} />}
          </div>
        </div>
      </div>
      <MixerControls masterEnd={masterEnd} />
    </div>
  );
}
