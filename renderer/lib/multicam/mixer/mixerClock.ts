/*
 * Keeps the media elements of several cameras playing as one, with a master time read from the
 * sound camera's element. Configuring sets the rig and registering hands in the elements, in
 * either order; playing then starts an interval whose ticks read the clock element, publish the
 * time and correct the other cameras. A camera's source time is master time plus its offset.
 * `snapshot` holds the last published time and is the answer whenever the element can't be read,
 * as during a hold while its source is replaced.
 */
import { createChanges } from '../../../../shared/general/changes.ts';
import type { AnalysedCamera } from '../../../../shared/records/multicam.ts';
import type { Span } from '../../../../shared/records/time.ts';
import { createCutGuardHandle } from '../../player/cutGuard.ts';
import type { FrameScheduler } from '../../player/frameLoop.ts';
import { setVideoEl } from '../../player/videoElements.ts';
import {
  type CameraElement,
  finishScrub,
  follow,
  jumpTo,
  playQuietly,
  scrubTo,
  sourceTimeFor,
} from './followClock.ts';

/** How often the time is published and the cameras are brought in step. */
export const RESYNC_MS = 200;
/** The longest hold, and the longest time that the clock element may play without any data. */
export const CLOCK_HOLD_MAX_MS = 8000;

export interface ClockSnapshot {
  masterTime: number;
  playing: boolean;
}

type ClockCamera = Pick<AnalysedCamera, 'id' | 'path' | 'offsetSec'>;

const IDLE: ClockSnapshot = { masterTime: 0, playing: false };

/** The playhead of Multi-cam. The sound camera's element is heard and tells the time; the others follow it. */
export function createMixerClock(scheduler?: FrameScheduler) {
  const changes = createChanges();
  const guard = createCutGuardHandle(scheduler);
  let cameras: readonly ClockCamera[] = [];
  let elements: (CameraElement | null)[] = [];
  let clockIndex = 0;
  let spanSec = 0;
  let cuts: readonly Span[] = [];
  // Replaced only in `publish`, so its identity changes just when the time or the playing state
  // does.
  let snapshot = IDLE;
  let ticker: ReturnType<typeof setInterval> | undefined;
  let unloadedMs = 0;
  let lastHold = 0;
  // While this is set, ticks do nothing and the clock element isn't read.
  let hold: { generation: number; timer: ReturnType<typeof setTimeout> } | null = null;

  const clockElement = () => elements[clockIndex] ?? null;
  // Takes the offset off again, never below 0: with an offset of 2, a reading of 9 is master 7.
  const masterTimeAt = (reading: number): number =>
    Math.max(0, reading - (cameras[clockIndex]?.offsetSec ?? 0));

  function eachElement(visit: (element: CameraElement, camera: ClockCamera, isClock: boolean) => void): void {
    for (const [index, camera] of cameras.entries()) {
      const element = elements[index];
      if (element) visit(element, camera, index === clockIndex);
    }
  }

  function publish(masterTime: number, playing: boolean): void {
    if (masterTime === snapshot.masterTime && playing === snapshot.playing) return;
    snapshot = { masterTime, playing };
    changes.notify();
  }

  /** The clock element's master time; null while it loads, when it reads 0 wherever the master stands. */
  function trustedTime(): number | null {
    const element = clockElement();
    if (hold || !element || element.readyState === 0) return null;
    const masterSec = masterTimeAt(element.currentTime);
    // After the start, a reading of exactly 0 counts only when it matches the snapshot. With an
    // offset of -5 it means master 5, so it is believed at snapshot 5 but not at 40.
    const wasReset =
      element.currentTime === 0 && snapshot.masterTime > 0 && snapshot.masterTime !== masterSec;
    return wasReset ? null : masterSec;
  }

  /** The time of the picture on screen; the snapshot is up to one tick older. */
  const liveTime = (): number => (snapshot.playing ? trustedTime() : null) ?? snapshot.masterTime;

  function stopTicking(): void {
    clearInterval(ticker);
    ticker = undefined;
    unloadedMs = 0;
  }

  function pause(): void {
    eachElement((element) => element.pause());
    stopTicking();
    // `liveTime` runs before the state turns to paused, so it can still read the element; 60.1 in
    // a span of 60 is published as 60.
    publish(Math.min(liveTime(), spanSec), false);
  }

  function bringInStep(masterSec: number): void {
    // The plain sum is negative while a late camera's first picture is still to come.
    eachElement((element, camera, isClock) => isClock || follow(element, masterSec + camera.offsetSec));
  }

  function tick(): void {
    if (hold) return;
    const element = clockElement();
    // One tick with data starts the count again, so the limit means 40 ticks in a row without any.
    unloadedMs = element?.readyState === 0 ? unloadedMs + RESYNC_MS : 0;
    const masterSec = trustedTime();
    const isAtEnd = masterSec !== null && (masterSec >= spanSec || element?.ended);
    if (isAtEnd || element?.error || unloadedMs >= CLOCK_HOLD_MAX_MS) pause();
    else if (masterSec !== null) {
      publish(masterSec, snapshot.playing);
      bringInStep(masterSec);
    }
  }

  function seek(masterSec: number): void {
    // Scrubs can come faster than a paused element can seek; while playing, each camera jumps at
    // once.
    const move = snapshot.playing ? jumpTo : scrubTo;
    eachElement((element, camera) => move(element, sourceTimeFor(camera, masterSec)));
    publish(masterSec, snapshot.playing);
    if (snapshot.playing) bringInStep(masterSec);
  }

  function play(): void {
    const element = clockElement();
    // Without a working clock element nothing would tell the other cameras the time.
    if (element ? element.error : elements.some(Boolean)) {
      pause();
      return;
    }
    eachElement(finishScrub);
    if (snapshot.masterTime >= spanSec || element?.ended) {
      seek(0);
      // On a paused mixer the seek to 0 was a scrub, which may still be waiting for an earlier
      // seek to end.
      eachElement(finishScrub);
    }
    // Scrubbing leaves `metadata` here, which reads nothing ahead.
    eachElement((camera) => {
      camera.preload = 'auto';
    });
    if (element) playQuietly(element);
    bringInStep(liveTime());
    publish(snapshot.masterTime, true);
    ticker ??= setInterval(tick, RESYNC_MS);
  }

  function endHold(generation: number | undefined): void {
    // A late release from an older load carries an older generation and must not end a newer hold.
    if (!hold || hold.generation !== generation) return;
    clearTimeout(hold.timer);
    hold = null;
  }

  function setCuts(masterSpans: readonly Span[]): void {
    cuts = masterSpans;
    const camera = cameras[clockIndex] ?? { offsetSec: 0 };
    // The guard is attached to the clock element, so it gets the cuts in that camera's source time
    // and its jumps are turned back into master time. With an offset of 2, a cut from 10 to 15
    // becomes 12 to 17, and a jump to 17 seeks to master 15.
    const spans = cuts
      .map(({ start, end }) => ({ start: sourceTimeFor(camera, start), end: sourceTimeFor(camera, end) }))
      .filter(({ start, end }) => end > start);
    guard.update(spans, (to) => seek(masterTimeAt(to)));
  }

  function adoptClockElement(): void {
    const element = clockElement();
    // It may have been a follower until now, with its speed corrected.
    if (element) element.playbackRate = 1;
    // A camera of several files is no video element, but it has every member that readers of the time use.
    setVideoEl('multicam', element as HTMLVideoElement | null);
    guard.attach(element);
  }

  function configure(next: readonly ClockCamera[], nextClockIndex: number, nextSpanSec: number): void {
    const isOtherRig =
      next.length !== cameras.length ||
      next.some(({ id, path }, index) => id !== cameras[index]!.id || path !== cameras[index]!.path);
    const isNudged =
      !isOtherRig && next.some(({ offsetSec }, index) => offsetSec !== cameras[index]!.offsetSec);
    // Read before the swap below, because the reading depends on the old clock camera and its
    // offset.
    const masterSec = liveTime();
    if (nextClockIndex !== clockIndex) endHold(hold?.generation);
    [cameras, clockIndex, spanSec] = [next, nextClockIndex, nextSpanSec];
    elements = next.map((_, index) => elements[index] ?? null);
    eachElement((element, _, isClock) => {
      element.muted = !isClock;
    });
    // The same cuts fall at other source times under a new clock camera or offset.
    setCuts(cuts);
    adoptClockElement();
    if (isOtherRig) pause();
    // Without the seek a paused mixer would show a nudge only once it plays.
    if (isOtherRig || isNudged) seek(isOtherRig ? 0 : masterSec);
  }

  function register(index: number, element: CameraElement | null): void {
    // Read before the element is replaced, since a new one doesn't stand at the master's time yet.
    const masterSec = liveTime();
    elements[index] = element;
    const camera = cameras[index];
    if (element) element.muted = index !== clockIndex;
    if (element && camera) jumpTo(element, sourceTimeFor(camera, masterSec));
    if (index !== clockIndex) return;
    adoptClockElement();
    if (element) return;
    endHold(hold?.generation);
    // Keeps the last reading of the element that has gone, so the mixer pauses there.
    publish(masterSec, snapshot.playing);
    pause();
  }

  return {
    configureMulticamClock: configure,
    registerMulticamCamera: register,
    playMulticam: play,
    pauseMulticam: pause,
    seekMulticam: seek,
    /** The deleted stretches that playing skips, in master seconds. */
    setMulticamCuts: setCuts,
    getMulticamClock: (): ClockSnapshot => snapshot,
    subscribeMulticamClock: changes.subscribe,
    liveMasterTime: liveTime,
    multicamSpanSec: (): number => spanSec,
    multicamClockIndex: (): number => clockIndex,
    endMulticamClockHold: endHold,

    /** Keeps the time still while the clock element loads another source. Answers the generation that ends it. */
    holdMulticamClock(): number {
      endHold(hold?.generation);
      const generation = ++lastHold;
      const giveUp = () => {
        // If data has come by now, the hold just ends and the ticks read the element again.
        if (!clockElement()?.readyState) pause();
        endHold(generation);
      };
      hold = { generation, timer: setTimeout(giveUp, CLOCK_HOLD_MAX_MS) };
      return generation;
    },

    releaseMulticamClock(): void {
      stopTicking();
      endHold(hold?.generation);
      // Emptied before `adoptClockElement`, which then passes null to the cut guard and to
      // `setVideoEl`.
      [cameras, elements, cuts, clockIndex, spanSec] = [[], [], [], 0, 0];
      adoptClockElement();
      publish(IDLE.masterTime, IDLE.playing);
    },
  };
}

export type MixerClock = ReturnType<typeof createMixerClock>;

/** The page's one clock. */
export const mixerClock = createMixerClock();

/**
 * The functions close over their state and use no `this`, so they work without the object.
 */
export const {
  configureMulticamClock,
  releaseMulticamClock,
  registerMulticamCamera,
  playMulticam,
  pauseMulticam,
  seekMulticam,
  setMulticamCuts,
  getMulticamClock,
  subscribeMulticamClock,
  liveMasterTime,
  multicamSpanSec,
} = mixerClock;
