import { MIN_REGION_W } from '../../../shared/framing/cropDims.ts';
import { clamp } from '../../../shared/general/clamp.ts';
import type { PunchAmount } from '../../../shared/records/framing.ts';

/** Rest width divided by the box's width: 1 is the rest framing. */
export const PUNCH_REST = 1;
const PUNCH_MIN = 1;
export const PUNCH_MAX = 1 / MIN_REGION_W;
/** A box counts as punched in above this amount. */
export const PUNCHED_ABOVE = 1.01;
/** One step of the stepper. */
export const PUNCH_NUDGE = 0.05;
export const DEFAULT_PUNCH: PunchAmount = 'medium';

/** A level sizes the crop in face heights and falls back to an amount where no face is known. */
export type PunchTarget = { faceHeights: number | null; fallback: number } | { amount: number };

export const PUNCH_REST_TARGET: PunchTarget = Object.freeze({ amount: PUNCH_REST });

interface PunchLevel {
  key: PunchAmount;
  label: string;
  faceHeights: number | null;
  fallback: number;
  hint: string;
}

export const PUNCH_LEVELS: readonly PunchLevel[] = [
  {
    key: 'off',
    label: 'Off',
    faceHeights: null,
    fallback: 1,
    hint: "Never zoom in. Every shot uses the camera's own framing.",
  },
  {
    key: 'subtle',
    label: 'Subtle',
    faceHeights: 7,
    fallback: 1.15,
    hint: 'Head and shoulders of whoever is talking, with room around them.',
  },
  {
    key: 'medium',
    label: 'Medium',
    faceHeights: 5.5,
    fallback: 1.3,
    hint: 'The head about a third of the frame — the street-interview close-up.',
  },
  {
    key: 'tight',
    label: 'Tight',
    faceHeights: 4,
    fallback: 1.5,
    hint: 'A close-up on the face. Best on 4K — 1080p softens this close.',
  },
];

export function punchTargetOf(key: string): PunchTarget {
  const level = PUNCH_LEVELS.find((candidate) => candidate.key === key);
  return level ? { faceHeights: level.faceHeights, fallback: level.fallback } : PUNCH_REST_TARGET;
}

export const clampPunch = (amount: number): number =>
  Number.isFinite(amount) ? clamp(amount, PUNCH_MIN, PUNCH_MAX) : PUNCH_REST;
