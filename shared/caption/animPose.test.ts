import { expect, test } from 'vitest';
import type { CaptionAnim } from '../records/looks.ts';
import { ANIM_SPECS, animChoices, animPose, stillCount } from './animPose.ts';

const numbers = (value?: string | number) => Number(String(value).match(/-?[\d.]+(?=em|\)|$)/)?.[0]);
const poses = (key: CaptionAnim, fps = 30) => {
  const count = stillCount(ANIM_SPECS[key]!, fps);
  return Array.from({ length: count }, (_, at) => animPose(key, (at + 0.5) / count));
};

test('the stills of every entrance', () => {
  expect(poses('pop').map(({ scale }) => scale)).toEqual(['0.88', '0.988', '1.014', '1.003']);
  expect(poses('bounce').map(({ translate }) => translate)).toEqual([
    '0 0.1775em',
    '0 -0.0018em',
    '0 -0.0339em',
    '0 -0.0075em',
  ]);
  expect(poses('hop').map(({ translate, scale }) => [numbers(translate), scale])).toEqual([
    [0.068, '0.946'],
    [-0.032, '0.98'],
    [-0.015, '0.996'],
    [0.007, '1'],
  ]);
  expect(poses('fade').map(({ opacity }) => opacity)).toEqual([0.19, 0.51, 0.75, 0.91, 0.99]);
  expect(poses('blur').map(({ filter, opacity, scale }) => [numbers(filter), opacity, scale])).toEqual([
    [0.108, 0.479, '1.023'],
    [0.059, 0.76, '1.013'],
    [0.028, 0.895, '1.006'],
    [0.01, 0.963, '1.002'],
    [0.002, 0.992, '1'],
    [Number.NaN, undefined, undefined],
  ]);
  expect(poses('rise').at(-1)).toEqual({});
  expect(['pop', 'rise', 'fade'].map((key) => poses(key as CaptionAnim, 25).length)).toEqual([3, 5, 4]);
});

test('before and after', () => {
  expect(animPose('rise', -1)).toEqual({ translate: '0 0.42em', opacity: 0.25 });
  expect(animPose('bounce', 0)).toEqual({ translate: '0 0.3500em' });
  expect(animPose('pop', 1)).toEqual({});
  expect(animPose('none', 0)).toEqual({});
});

test('bounce is offered only where it is set', () => {
  expect(animChoices('pop')).toEqual(['none', 'pop', 'hop', 'rise', 'fade', 'blur']);
  expect(animChoices('bounce')).toContain('bounce');
});
