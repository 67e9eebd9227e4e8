import { clamp } from '../../../../shared/general/clamp.ts';
import { secondsBetween } from '../../../../shared/records/time.ts';

/** What the mixer needs of a camera's player: a video element, or the feed of a camera of several files. */
export interface CameraElement extends Pick<EventTarget, 'addEventListener' | 'removeEventListener'> {
  currentTime: number;
  muted: boolean;
  playbackRate: number;
  preload: HTMLMediaElement['preload'];
  readonly duration: number;
  readonly paused: boolean;
  readonly seeking: boolean;
  readonly ended: boolean;
  readonly readyState: number;
  readonly error: { code: number; message: string } | null;
  play(): Promise<void>;
  pause(): void;
}

/** A camera that is this far from where it should be is sought there. */
const DRIFT_TOLERANCE = 0.08;
/** Less than half a frame: not worth a change of speed. */
const IN_STEP_SEC = 0.012;
/** A change of speed aims to make up the drift within this time: two ticks, so that it doesn't overshoot. */
const CATCH_UP_SEC = 0.4;
/** So far off, a seek is quicker than catching up. */
const LOST_SEC = 1.5;

/** Elements that were sought and aren't in step yet. */
const catchingUp = new WeakSet<CameraElement>();

/** Where an element goes once its present seek has ended. */
const queued = new WeakMap<CameraElement, number>();

export const sourceTimeFor = ({ offsetSec }: { offsetSec: number }, masterSec: number): number =>
  Math.max(0, masterSec + offsetSec);

export const needsResync = (actual: number, expected: number, tolerance = DRIFT_TOLERANCE): boolean =>
  Math.abs(secondsBetween(expected, actual)) >= tolerance;

/** A refused start is mended by the next tick. */
export const playQuietly = (element: Pick<CameraElement, 'play'>): void =>
  void element.play().catch(() => {});

export function jumpTo(element: CameraElement, sourceSec: number): void {
  queued.delete(element);
  // A seek to where it is already would still stall the picture.
  if (element.currentTime === sourceSec) return;
  element.currentTime = sourceSec;
  catchingUp.add(element);
}

/** Starts the seek that `scrubTo` has put off, if there is one. */
export function finishScrub(element: CameraElement): void {
  const sourceSec = queued.get(element);
  if (sourceSec !== undefined) jumpTo(element, sourceSec);
}

/** Seeks after the present seek has ended: with a new one every frame, a scrub would never show a picture. */
export function scrubTo(element: CameraElement, sourceSec: number): void {
  // A player that reads ahead takes in megabytes after every seek, on the page's own thread.
  if (element.preload !== 'metadata') element.preload = 'metadata';
  if (!element.seeking) jumpTo(element, sourceSec);
  else {
    if (!queued.has(element)) element.addEventListener('seeked', () => finishScrub(element), { once: true });
    queued.set(element, sourceSec);
  }
}

/**
 * Keeps a muted camera at `sourceSec` while the clock plays. Small drift is made up by playing a little faster or
 * slower. So is the time that a seek itself took: seeking again would only leave the camera behind again.
 */
export function follow(element: CameraElement, sourceSec: number): void {
  // Outside its recording a camera waits: started there, it would play from its beginning.
  if (sourceSec < 0 || sourceSec >= element.duration) {
    element.pause();
    return;
  }
  const tolerance = catchingUp.has(element) ? LOST_SEC : DRIFT_TOLERANCE;
  if (needsResync(element.currentTime, sourceSec, tolerance)) jumpTo(element, sourceSec);
  else if (
    !needsResync(element.currentTime, sourceSec, IN_STEP_SEC) &&
    element.readyState > 2 &&
    !element.paused
  )
    catchingUp.delete(element);
  const behindSec = sourceSec - element.currentTime;
  const rate = Math.abs(behindSec) < IN_STEP_SEC ? 1 : clamp(1 + behindSec / CATCH_UP_SEC, 0.5, 2);
  if (element.playbackRate !== rate) element.playbackRate = rate;
  if (element.paused && !element.ended) playQuietly(element);
}
