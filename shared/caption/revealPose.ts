/*
 * Computes how a picture looks while it enters, holds and leaves. `revealAt` turns seconds into a
 * share of the entrance or of the exit and asks `revealPose` or `exitPose` for the pose.
 * `revealFrames` lays the same phases out as consecutive stills, each with its phase and progress
 * in place of a pose. Both take the start of the exit from `holdEnd`, so that they agree on it.
 */
import { clamp } from '../general/clamp.ts';
import type { ImageTransition } from '../looks/imageTransitions.ts';
import { easeOutBack } from './animPose.ts';

/** How long the picture takes to enter and to leave. */
const REVEAL_DURATION = 0.6;
const REVEAL_EXIT = 0.25;

export interface RevealPose {
  transform: string;
  opacity: number;
}

/**
 * Frozen because every caller gets this same object.
 */
const SETTLED: RevealPose = Object.freeze({ transform: 'none', opacity: 1 });

export function revealPose(kind: ImageTransition, t: number): RevealPose {
  if (t >= 1) return SETTLED;
  const u = Math.max(0, t);
  const eased = easeOutBack(u);
  // Percent of the picture's own size. It starts at 110, wholly outside its place, and turns
  // negative when the easing overshoots 1.
  const offset = 110 * (1 - eased);
  switch (kind) {
    case 'zoomIn':
      // The scale runs from 0.6 to 1 with the overshoot, while the opacity is full from halfway
      // on.
      return { transform: `scale(${(0.6 + 0.4 * eased).toFixed(4)})`, opacity: Math.min(1, 2 * u) };
    case 'swipeUp':
      // A positive offset lies below, so the picture moves up into place; the other swipes follow
      // the same pattern.
      return { transform: `translateY(${offset.toFixed(2)}%)`, opacity: 1 };
    case 'swipeDown':
      return { transform: `translateY(${(-offset).toFixed(2)}%)`, opacity: 1 };
    case 'swipeLeft':
      return { transform: `translateX(${offset.toFixed(2)}%)`, opacity: 1 };
    case 'swipeRight':
      return { transform: `translateX(${(-offset).toFixed(2)}%)`, opacity: 1 };
    default:
      // Uses `u` and not `eased`, which would take the opacity above 1.
      return { transform: 'none', opacity: u };
  }
}

/**
 * Every kind of entrance leaves by the same fade.
 */
export const exitPose = (u: number): RevealPose => ({
  transform: 'none',
  opacity: clamp(1 - u, 0, 1),
});

/** When the picture starts to leave; null stays to the end. */
const holdEnd = (holdSec: number | null): number =>
  holdSec === null ? Number.POSITIVE_INFINITY : REVEAL_DURATION + Math.max(0, holdSec);

/** The picture's pose so many seconds after the reveal's start, or nothing while it isn't shown. */
export function revealAt(
  kind: ImageTransition,
  holdSec: number | null,
  playhead: number,
): RevealPose | undefined {
  if (playhead < 0) return undefined;
  if (playhead < REVEAL_DURATION) return revealPose(kind, playhead / REVEAL_DURATION);
  const left = holdEnd(holdSec);
  // With a null hold `left` is Infinity, so this holds for good and the exit is never reached.
  if (playhead < left) return SETTLED;
  const u = (playhead - left) / REVEAL_EXIT;
  return u >= 1 ? undefined : exitPose(u);
}

interface RevealFrame {
  start: number;
  end: number;
  phase: 'entering' | 'settled' | 'leaving';
  /**
   * From 0 to 1 within the phase, taken at the middle of a still; 1 while settled.
   */
  progress: number;
}

const REVEAL_HZ = 30;

/** The stills that show the picture's life in an export, none past the output's end. */
export function revealFrames(holdSec: number | null, durationSec: number): RevealFrame[] {
  const moving = (phase: RevealFrame['phase'], from: number, length: number): RevealFrame[] => {
    // Rounded up, so no still lasts longer than 1/30 s: the exit of 0.25 s gets 8 stills of 1/32
    // s, not 7.5.
    const count = Math.ceil(length * REVEAL_HZ);
    return Array.from({ length: count }, (_, at) => ({
      start: from + (at * length) / count,
      end: from + ((at + 1) * length) / count,
      phase,
      progress: (at + 0.5) / count,
    }));
  };
  const left = holdEnd(holdSec);
  // The settled still may end at Infinity or start after the output ends. Cutting each end to the
  // duration and then dropping what has no length settles both. The exit is left out beforehand if
  // it would start too late, which also keeps Infinity out of its arithmetic.
  return [
    ...moving('entering', 0, REVEAL_DURATION),
    { start: REVEAL_DURATION, end: left, phase: 'settled' as const, progress: 1 },
    ...(left < durationSec ? moving('leaving', left, REVEAL_EXIT) : []),
  ]
    .map((frame) => ({ ...frame, end: Math.min(frame.end, durationSec) }))
    .filter((frame) => frame.end > frame.start);
}
