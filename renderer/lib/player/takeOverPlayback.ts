import { clamp } from '../../../shared/general/clamp.ts';

const CHECK_MS = 16;
/** About a frame. */
const IN_STEP_SEC = 0.034;
/** Further apart than this, a seek is quicker than playing faster. */
const SEEK_BEYOND_SEC = 1;
/** What the playing element covers while the other one seeks. */
const SEEK_LEAD_SEC = 0.25;

/** From this close to the old element's end on, less and less precision will do. */
const HURRY_SEC = 2;

interface Handover {
  /** Where a player that is at rest should stand; that may lie beyond the old element's end. */
  restSec(): number;
  /** The new element shows the same moment, and sounds in the old one's place. */
  onDone(): void;
}

/**
 * Moves playback to another element without a pause: the new one plays along, muted and a little faster or slower,
 * until both show the same frame. Setting a new source on the old element would stop picture and sound.
 */
export function takeOverPlayback(
  old: HTMLVideoElement,
  next: HTMLVideoElement,
  handover: Handover,
): () => void {
  const play = (): void => void next.play().catch(() => {});
  next.muted = true;

  function finish(plays: boolean): void {
    clearInterval(timer);
    Object.assign(next, { playbackRate: old.playbackRate, volume: old.volume, muted: old.muted });
    old.muted = true;
    if (plays) play();
    handover.onDone();
  }

  function meetAtRest(): void {
    next.pause();
    const sec = Math.min(old.paused ? handover.restSec() : old.currentTime, next.duration);
    if (Math.abs(next.currentTime - sec) > IN_STEP_SEC) next.currentTime = sec;
    else finish(!old.paused);
  }

  let seenSec: number | null = null;
  let tolerance = IN_STEP_SEC;
  function catchUp(): void {
    const behind = old.currentTime - next.currentTime;
    const isMoving = seenSec !== null && next.currentTime > seenSec;
    seenSec = next.currentTime;
    if (Math.abs(behind) > SEEK_BEYOND_SEC) {
      next.currentTime = old.currentTime + SEEK_LEAD_SEC;
      seenSec = null;
    } else if (next.paused) play();
    else if (isMoving && Math.abs(behind) <= tolerance) finish(true);
    else {
      next.playbackRate = old.playbackRate * clamp(1 + behind * 3, 0.5, 2);
      // A busy machine may never get them in step, and a small jump is better than the old one running out.
      tolerance = IN_STEP_SEC + Math.max(0, HURRY_SEC - (old.duration - old.currentTime)) / 4;
    }
  }

  // Not on animation frames: a covered window draws none, and plays on all the same.
  const timer = setInterval(() => {
    if (next.readyState < next.HAVE_CURRENT_DATA || next.seeking) return;
    if (old.paused || old.readyState < old.HAVE_FUTURE_DATA) meetAtRest();
    else catchUp();
  }, CHECK_MS);
  return () => clearInterval(timer);
}
