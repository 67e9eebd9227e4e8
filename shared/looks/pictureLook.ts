import type { FillMode, PictureFill, PictureLook, PicturePreset } from '../records/looks.ts';
import { numberWithin } from './numberWithin.ts';
import { roundTo } from './round.ts';

const FILL_OFF: PictureFill = Object.freeze({ on: false, hex: '#000000', opacity: 0.3, mode: 'normal' });

export const IDENTITY_LOOK: PictureLook = Object.freeze({
  exposure: 1,
  contrast: 1,
  saturation: 1,
  fill: FILL_OFF,
  backdrop: Object.freeze({ on: false, strength: 0.6, size: 0.3 }),
});

interface NamedPictureLook {
  key: PicturePreset;
  label: string;
  grade: Partial<Pick<PictureLook, 'exposure' | 'contrast' | 'saturation'>>;
  fill?: Partial<PictureFill>;
}

const tint = (hex: string, mode: FillMode, opacity: number): PictureFill => ({
  on: true,
  hex,
  mode,
  opacity,
});

/** In the order in which they are offered. */
export const LOOKS: readonly NamedPictureLook[] = [
  { key: 'none', label: 'None', grade: {} },
  { key: 'darken', label: 'Darken', grade: { exposure: 0.7 } },
  {
    key: 'moody',
    label: 'Moody',
    grade: { exposure: 0.8, contrast: 1.15, saturation: 0.75 },
    fill: tint('#0B1A33', 'multiply', 0.25),
  },
  { key: 'warm', label: 'Warm', grade: { saturation: 1.1 }, fill: tint('#FF8A3D', 'overlay', 0.18) },
  { key: 'cool', label: 'Cool', grade: { saturation: 0.95 }, fill: tint('#3D7BFF', 'overlay', 0.18) },
  { key: 'bw', label: 'B&W', grade: { contrast: 1.1, saturation: 0 } },
  { key: 'pop', label: 'Pop', grade: { contrast: 1.15, saturation: 1.3 } },
];

const round4 = (value: number): number => roundTo(4, value);

/** The named look over a neutral picture; the backdrop stays. */
export function lookPreset(current: PictureLook, key: PicturePreset): PictureLook {
  const named = LOOKS.find((look) => look.key === key);
  return {
    exposure: 1,
    contrast: 1,
    saturation: 1,
    ...named?.grade,
    fill: { ...FILL_OFF, ...named?.fill },
    backdrop: { ...current.backdrop },
    preset: key,
  };
}

const isNeutralGrade = (look: PictureLook): boolean =>
  look.exposure === 1 && look.contrast === 1 && look.saturation === 1;

export const isIdentityLook = (look: PictureLook): boolean =>
  isNeutralGrade(look) && !look.fill.on && !look.backdrop.on;

export function clampLook(look: PictureLook): PictureLook {
  const { preset, ...rest } = look;
  return {
    ...rest,
    exposure: numberWithin(look.exposure, 0.4, 1.6, 1),
    contrast: numberWithin(look.contrast, 0.5, 1.5, 1),
    saturation: numberWithin(look.saturation, 0, 2, 1),
    fill: { ...look.fill, opacity: numberWithin(look.fill?.opacity, 0, 1, 0.3) },
    backdrop: {
      ...look.backdrop,
      strength: numberWithin(look.backdrop?.strength, 0, 1, 0.6),
      size: numberWithin(look.backdrop?.size, 0.1, 0.6, 0.3),
    },
    ...(typeof preset === 'string' && preset !== ('' as string) ? { preset } : {}),
  };
}

/** The grade as a filter list, or nothing for a neutral one. */
export const lookGradeCss = (look: PictureLook): string | undefined =>
  isNeutralGrade(look)
    ? undefined
    : `brightness(${look.exposure}) contrast(${look.contrast}) saturate(${look.saturation})`;

/** The dark band behind captions that stand at `cy`, in percent of the frame's height. */
export const backdropBand = (cy: number, size: number): { topPct: number; heightPct: number } => ({
  topPct: round4((cy - size / 2) * 100),
  heightPct: round4(size * 100),
});

/** How one colour channel (0 to 1) changes: a straight line, or a table at 0, 0.5 and 1. */
export type TransferFunc =
  { type: 'linear'; slope: number; intercept: number } | { type: 'table'; tableValues: string };

function transferFunc(mode: FillMode, opacity: number, channel: number): TransferFunc {
  const kept = 1 - opacity;
  const added = opacity * channel;
  switch (mode) {
    case 'multiply':
      return { type: 'linear', slope: round4(kept + added), intercept: 0 };
    case 'screen':
      return { type: 'linear', slope: round4(1 - added), intercept: round4(added) };
    case 'overlay':
      return { type: 'table', tableValues: `0 ${round4(kept * 0.5 + added)} 1` };
    default:
      return { type: 'linear', slope: round4(kept), intercept: round4(added) };
  }
}

/** What the colour fill does to red, green and blue, or nothing when it does nothing. */
export function lookFillFuncs(fill: PictureFill): [TransferFunc, TransferFunc, TransferFunc] | undefined {
  if (!fill.on || !(fill.opacity > 0)) return undefined;
  const digits = /^#?([0-9a-f]{6})$/i.exec(fill.hex)?.[1] ?? '000000';
  const func = (at: number) =>
    transferFunc(fill.mode, Math.min(1, fill.opacity), Number.parseInt(digits.slice(at, at + 2), 16) / 255);
  return [func(0), func(2), func(4)];
}
