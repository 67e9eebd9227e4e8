import { roundTo } from '../looks/round.ts';
import type { Style } from '../looks/style.ts';
import { ANIM_KEYS, type CaptionAnim, type CaptionLook } from '../records/looks.ts';

/** The length of the "bounce" entrance; a word's paint time counts in units of it. */
export const ANIM_DURATION = 0.132;
export const ANIM_FRAME_COUNT = 4;
/** The highest rate at which stills are drawn. */
export const STILL_HZ_MAX = 30;
/** How soft a line is when its "blur" entrance begins. */
export const BLUR_MAX_EM = 0.14;
const HOP_DROP_EM = 0.14;

export type MovingTarget = 'word' | 'line';

export interface AnimSpec {
  /** What moves: the spoken word where captions show one, or the whole line. */
  scope: MovingTarget;
  durationSec: number;
}

export const ANIM_SPECS: Readonly<Partial<Record<CaptionAnim, AnimSpec>>> = {
  pop: { scope: 'word', durationSec: 0.133 },
  hop: { scope: 'word', durationSec: 0.133 },
  bounce: { scope: 'word', durationSec: 0.133 },
  rise: { scope: 'line', durationSec: 0.2 },
  fade: { scope: 'line', durationSec: 0.167 },
  blur: { scope: 'line', durationSec: 0.2 },
};

export const ANIM_LABELS: Readonly<Record<CaptionAnim, { label: string; tooltip: string }>> = {
  none: { label: 'None', tooltip: 'No animation' },
  pop: { label: 'Pop', tooltip: 'Pop each word in' },
  hop: { label: 'Hop', tooltip: 'A subtle bounce as each word lands' },
  bounce: { label: 'Bounce', tooltip: 'Bounce each word in' },
  rise: { label: 'Rise', tooltip: 'Rise each line in' },
  fade: { label: 'Fade', tooltip: 'Fade each line in' },
  blur: { label: 'Blur', tooltip: 'Pull each line into focus' },
};

/** Where a moving word or line is at one moment; empty at rest. */
export type Pose = Pick<Style, 'translate' | 'scale' | 'opacity' | 'filter'>;

const easeOutBackC = (t: number, c1: number): number => 1 + (c1 + 1) * (t - 1) ** 3 + c1 * (t - 1) ** 2;
export const easeOutBack = (t: number): number => easeOutBackC(t, 1.70158);
const easeOutCubic = (t: number): number => 1 - (1 - t) ** 3;
const easeOutQuad = (t: number): number => 1 - (1 - t) ** 2;

/** "bounce" is offered only to looks that have it already. */
export const animChoices = (current?: CaptionAnim): CaptionAnim[] =>
  ANIM_KEYS.filter((key) => key !== 'bounce' || current === 'bounce');

export const stillCount = ({ durationSec }: AnimSpec, fps: number): number =>
  Math.max(1, Math.floor(durationSec * Math.min(fps, STILL_HZ_MAX) + 0.5));

const r3 = (value: number): number => roundTo(3, value);

function movingPose(key: CaptionAnim, u: number): Pose {
  switch (key) {
    case 'pop':
      return { scale: `${r3(0.78 + 0.22 * easeOutBackC(u, 1.3))}` };
    case 'bounce':
      return { translate: `0 ${(0.35 * (1 - easeOutBack(u))).toFixed(4)}em` };
    case 'hop':
      return {
        translate: `0 ${r3(HOP_DROP_EM * Math.exp(-3 * u) * Math.cos(2 * Math.PI * u))}em`,
        scale: `${r3(0.92 + 0.08 * easeOutCubic(u))}`,
      };
    case 'rise': {
      const eased = easeOutCubic(u);
      return { translate: `0 ${r3(0.42 * (1 - eased))}em`, opacity: r3(0.25 + 0.75 * eased) };
    }
    case 'fade':
      return { opacity: r3(easeOutQuad(u)) };
    case 'blur': {
      const eased = easeOutCubic(u);
      return {
        filter: `blur(${r3(BLUR_MAX_EM * (1 - eased))}em)`,
        opacity: r3(Math.sqrt(eased)),
        scale: `${r3(1.03 - 0.03 * eased)}`,
      };
    }
    default:
      return {};
  }
}

/** Whether a pose draws the element as it is at rest. */
export const atRest = ({ translate, scale, opacity, filter }: Pose): boolean =>
  (translate === undefined || /^0 -?0(\.0+)?em$/.test(translate)) &&
  (scale === undefined || scale === '1') &&
  (opacity === undefined || opacity === 1) &&
  (filter === undefined || filter === 'blur(0em)');

/** The pose at progress `t`, from 0 (it begins) to 1 (it is done). */
export function animPose(key: CaptionAnim | undefined, t: number): Pose {
  if (!key || key === 'none' || t >= 1) return {};
  const pose = movingPose(key, Math.max(0, t));
  return atRest(pose) ? {} : pose;
}

/** Puts a pose on what moves. `translate` and `scale` leave a tilted line its own `transform`. */
export const poseStyle = (
  pose: Pose,
  target: MovingTarget,
  look: Pick<CaptionLook, 'anim' | 'tiltDeg'>,
): Style => ({
  ...((target === 'word' || look.anim === 'bounce') && { display: 'inline-block' }),
  ...((target === 'word' || !look.tiltDeg) && { transformOrigin: '50% 80%' }),
  ...pose,
});
