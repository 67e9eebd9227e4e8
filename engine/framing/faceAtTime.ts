import { firstWhere } from '../../shared/cuts/firstWhere.ts';
import { median } from '../../shared/framing/median.ts';
import { memoizeWeak } from '../../shared/general/memoizeWeak.ts';
import type { FaceSample } from '../../shared/records/framing.ts';
import type { Sighting } from '../scan/scan.ts';

/** Where the face is at a time: between two samples on the line between them, outside them at the nearest. */
export function faceAtTime({ samples }: Sighting, t: number): FaceSample {
  const next = firstWhere(samples, (sample) => sample.t >= t);
  const [a, b] = [samples[Math.max(0, next - 1)]!, samples[Math.min(next, samples.length - 1)]!];
  const part = b.t > a.t ? (t - a.t) / (b.t - a.t) : 0;
  return { t, x: a.x + (b.x - a.x) * part, y: a.y + (b.y - a.y) * part, h: a.h + (b.h - a.h) * part };
}

/** Where the face usually is. */
export const usualPlace = memoizeWeak(({ samples }: Pick<Sighting, 'samples'>): Omit<FaceSample, 't'> => {
  const middle = (key: 'x' | 'y' | 'h'): number => median(samples.map((sample) => sample[key]));
  return { x: middle('x'), y: middle('y'), h: middle('h') };
});
