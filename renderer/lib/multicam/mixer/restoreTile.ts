import type { AnalysedCamera } from '../../../../shared/records/multicam.ts';
import { type CameraElement, follow, jumpTo, playQuietly, sourceTimeFor } from './followClock.ts';
import type { ClockSnapshot, MixerClock } from './mixerClock.ts';

/** Where the mixer stood when the clock camera's source was about to change. */
export interface RestoreSnapshot extends ClockSnapshot {
  /** Milliseconds of `performance.now`. */
  capturedAt: number;
  holdGen: number;
}

/** Holds the clock while its own element loads another source. The other cameras only have to rejoin it. */
export const beforeSourceChange = (index: number, clock: MixerClock): RestoreSnapshot | null =>
  index === clock.multicamClockIndex()
    ? { ...clock.getMulticamClock(), capturedAt: performance.now(), holdGen: clock.holdMulticamClock() }
    : null;

/** A held clock stands still, so playing resumes where it would be by now, unless the user moved it meanwhile. */
function restoreTarget(snapshot: RestoreSnapshot, nowMs: number, live: ClockSnapshot) {
  const stoodStill = live.playing && live.masterTime === snapshot.masterTime;
  const elapsedSec = stoodStill ? Math.max(0, nowMs - snapshot.capturedAt) / 1000 : 0;
  return { masterTime: live.masterTime + elapsedSec, resume: live.playing };
}

/** Brings a camera whose element has loaded to the clock's time. */
export function restoreTile(
  index: number,
  element: CameraElement,
  snapshot: RestoreSnapshot | null,
  camera: Pick<AnalysedCamera, 'offsetSec'>,
  clock: MixerClock,
): void {
  clock.endMulticamClockHold(snapshot?.holdGen);
  const live = clock.getMulticamClock();
  if (index !== clock.multicamClockIndex()) {
    const masterSec = clock.liveMasterTime();
    jumpTo(element, sourceTimeFor(camera, masterSec));
    if (live.playing) follow(element, masterSec + camera.offsetSec);
  } else if (snapshot) {
    const { masterTime, resume } = restoreTarget(snapshot, performance.now(), live);
    clock.seekMulticam(masterTime);
    if (resume) playQuietly(element);
  }
}

/** Without the clock camera nothing can play in step. */
export function failTile(index: number, snapshot: RestoreSnapshot | null, clock: MixerClock): void {
  clock.endMulticamClockHold(snapshot?.holdGen);
  if (index === clock.multicamClockIndex()) clock.pauseMulticam();
}
