import type { MediaFacts } from './mediaFacts.ts';

/** A higher "rate" is only the time base of the stamps. */
const FASTEST_RATE = 300;
/** A longer step is a screen that stood still, and says nothing of the rate. */
const LONGEST_STEP_SEC = 0.25;

/** Browsers record without writing down a length or a frame rate. */
export const tellsItsTimes = ({ durationSec, video }: MediaFacts): boolean =>
  durationSec > 0 && !(video && video.averageRate.num / video.averageRate.den > FASTEST_RATE);

/** The facts of a video with its length and rate taken from the time stamps of its frames. */
export function withFrameTimes(facts: MediaFacts, stamps: readonly number[]): MediaFacts {
  const times = stamps.toSorted((a, b) => a - b);
  const last = times.at(-1);
  if (!facts.video || last === undefined) return facts;
  const steps = times.slice(1).map((time, i) => time - times[i]!);
  const moving = steps.filter((step) => step <= LONGEST_STEP_SEC);
  const stepSec = moving.reduce((sum, step) => sum + step, 0) / moving.length || LONGEST_STEP_SEC;
  const endSec = last + stepSec - facts.startSec;
  const averageRate = { num: Math.round(1000 / stepSec), den: 1000 };
  return {
    ...facts,
    durationSec: facts.durationSec || endSec,
    video: { ...facts.video, endSec, averageRate },
  };
}
