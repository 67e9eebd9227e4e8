import type { FrameRate as FrameRateCap } from '../../../shared/records/renderJob.ts';
import type { FrameRate, VideoFacts } from '../../ffmpeg/mediaFacts.ts';

const COMMON: readonly FrameRate[] = [
  { num: 24000, den: 1001 },
  { num: 24, den: 1 },
  { num: 25, den: 1 },
  { num: 30000, den: 1001 },
  { num: 30, den: 1 },
  { num: 48, den: 1 },
  { num: 50, den: 1 },
  { num: 60000, den: 1001 },
  { num: 60, den: 1 },
  { num: 100, den: 1 },
  { num: 120, den: 1 },
  { num: 240, den: 1 },
];

export const perSecond = ({ num, den }: FrameRate): number => num / den;

const isNear = (a: number, b: number, by: number): boolean => Math.abs(a / b - 1) <= by;

/** The even rate that a source's frames fit: phones and screen recorders vary, and drop frames. */
function evenRate({ frameRate, averageRate }: Pick<VideoFacts, 'frameRate' | 'averageRate'>): FrameRate {
  const [stamped, average] = [perSecond(frameRate), perSecond(averageRate)];
  const common = COMMON.find((rate) => isNear(perSecond(rate), stamped, 0.0005));
  // Beyond 60 the stamps of a varying source only tell how finely they are rounded.
  if (common && (stamped < 61 || stamped <= average * 1.3)) return common;
  if (isNear(stamped, average, 0.005)) return frameRate;
  return COMMON.find((rate) => perSecond(rate) >= average * 0.99) ?? { num: 240, den: 1 };
}

/** A rate above the cap is divided, so that every second (or third) frame stays: anything else judders. */
function capped(rate: FrameRate, cap: number): FrameRate {
  const fits = (value: number): boolean => value <= cap * 1.0005;
  if (fits(perSecond(rate))) return rate;
  for (let by = 2; perSecond(rate) / by >= cap * 0.8; by++)
    if (fits(perSecond(rate) / by)) return { num: rate.num, den: rate.den * by };
  return { num: cap, den: 1 };
}

/** The output's rate: that of the fastest source, lowered to the cap and never raised. */
export function outputRate(
  videos: readonly Pick<VideoFacts, 'frameRate' | 'averageRate'>[],
  cap: FrameRateCap,
): FrameRate {
  const fastest = videos.map(evenRate).sort((a, b) => perSecond(b) - perSecond(a))[0] ?? { num: 30, den: 1 };
  return cap === 'source' ? fastest : capped(fastest, Number(cap));
}
