import { clamp } from '../../../shared/general/clamp.ts';
import type { FrameRate } from '../../ffmpeg/mediaFacts.ts';
import { playingSec, type Stretch } from './cutList.ts';
import { perSecond } from './frameRate.ts';

/** Frames of one source, counted from its start at the output's rate, that play from frame `at` of the output. */
export interface FrameRun {
  source: number;
  from: number;
  count: number;
  at: number;
}

const EPS = 1e-6;

export const frameCount = (stretches: readonly Stretch[], rate: FrameRate): number =>
  Math.round(playingSec(stretches) * perSecond(rate));

/**
 * Which source frame each output frame shows: the one that stands at the middle of its time. Rounding each stretch
 * by itself instead would let the picture run away from the sound, half a frame with every cut.
 */
export function frameRuns(stretches: readonly Stretch[], rate: FrameRate): FrameRun[] {
  const fps = perSecond(rate);
  const total = frameCount(stretches, rate);
  const firstFrames = stretches.map(({ at }) => clamp(Math.ceil(at * fps - 0.5 - EPS), 0, total));
  return stretches.flatMap(({ source, start, at }, i) => {
    const first = firstFrames[i]!;
    const count = (firstFrames[i + 1] ?? total) - first;
    return count > 0
      ? [{ source, from: Math.floor((start - at) * fps + first + 0.5 + EPS), count, at: first }]
      : [];
  });
}
