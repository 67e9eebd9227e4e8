import { expect, test } from 'vitest';
import type { PictureLook } from '../records/looks.ts';
import {
  backdropBand,
  clampLook,
  IDENTITY_LOOK,
  lookFillFuncs,
  lookGradeCss,
  lookPreset,
} from './pictureLook.ts';

test('a named look replaces grade and fill and keeps the backdrop', () => {
  const backdrop = { on: true, strength: 0.4, size: 0.2 };
  const moody = lookPreset({ ...IDENTITY_LOOK, exposure: 0.5, backdrop }, 'moody');
  expect(moody).toMatchObject({
    exposure: 0.8,
    saturation: 0.75,
    fill: { on: true, mode: 'multiply' },
    backdrop,
  });
  expect(lookPreset(moody, 'bw')).toMatchObject({ exposure: 1, saturation: 0, fill: IDENTITY_LOOK.fill });
});

test('numbers come into range', () => {
  const wild = {
    exposure: 2,
    contrast: Number.NaN,
    saturation: -1,
    fill: { on: true, hex: '#123456', mode: 'normal' },
    backdrop: { on: true, strength: 3, size: 0.05 },
    preset: '',
  } as unknown as PictureLook;
  expect(clampLook(wild)).toEqual({
    exposure: 1.6,
    contrast: 1,
    saturation: 0,
    fill: { on: true, hex: '#123456', mode: 'normal', opacity: 0.3 },
    backdrop: { on: true, strength: 1, size: 0.1 },
  });
});

test('drawing instructions', () => {
  expect(lookGradeCss(lookPreset(IDENTITY_LOOK, 'pop'))).toBe('brightness(1) contrast(1.15) saturate(1.3)');
  expect(lookGradeCss({ ...IDENTITY_LOOK, fill: { ...IDENTITY_LOOK.fill, on: true } })).toBeUndefined();
  expect(backdropBand(0.83, 0.3)).toEqual({ topPct: 68, heightPct: 30 });
  const slopes = lookFillFuncs(lookPreset(IDENTITY_LOOK, 'moody').fill);
  expect(slopes).toEqual([0.7608, 0.7755, 0.8].map((slope) => ({ type: 'linear', slope, intercept: 0 })));
  const tables = lookFillFuncs(lookPreset(IDENTITY_LOOK, 'warm').fill);
  expect(tables).toEqual([0.59, 0.5074, 0.4531].map((mid) => ({ type: 'table', tableValues: `0 ${mid} 1` })));
  const fill = { on: true, hex: '#fff', opacity: 1, mode: 'normal' } as const;
  expect(lookFillFuncs(fill)?.[0]).toEqual({ type: 'linear', slope: 0, intercept: 0 });
  expect(lookFillFuncs({ ...fill, opacity: 0 })).toBeUndefined();
});
