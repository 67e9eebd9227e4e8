import { even } from '../../shared/framing/rounding.ts';
import { outputRate, perSecond } from '../compose/plan/frameRate.ts';
import type { FrameRate, VideoFacts } from '../ffmpeg/mediaFacts.ts';

/** Which frames of a video are looked at, and how large. */
export interface Sampling {
  /** The even rate by which frames are numbered: frame n shows at n / fps. */
  rate: FrameRate;
  fps: number;
  /** The samples are the frames whose number is a multiple of this. */
  every: number;
  width: number;
  height: number;
}

/** People say four or five syllables a second; with much fewer samples than this, a talking mouth can seem still. */
const SAMPLES_PER_SEC = 8;
/** Enough for the lips of a face that fills a tenth of the picture's height. */
const LONG_SIDE = 768;

/** The picture's size as it is shown, in square pixels. */
export const shownSize = ({ width, height, pixelAspect }: VideoFacts) => ({
  width: Math.round(width * pixelAspect),
  height,
});

export function samplingOf(video: VideoFacts): Sampling {
  const rate = outputRate([video], '60');
  const fps = perSecond(rate);
  const { width, height } = shownSize(video);
  const scale = Math.min(1, LONG_SIDE / Math.max(width, height));
  const every = Math.max(1, Math.round(fps / SAMPLES_PER_SEC));
  return { rate, fps, every, width: even(width * scale), height: even(height * scale) };
}
