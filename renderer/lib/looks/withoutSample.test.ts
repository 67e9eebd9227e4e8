import { expect, test } from 'vitest';
import { title0, wm0 } from '../../../shared/looks/defaultLooks.ts';
import { withoutSample } from './withoutSample.ts';

test.each([
  ['the handle that came with the app', wm0(), ''],
  ["somebody's handle", { ...wm0(), text: '@ada' }, '@ada'],
  ['the title that came with the app', title0(), ''],
  ['the same words, typed by somebody', { ...title0(), mode: 'user' as const }, title0().text],
  ['what was written for all videos', { ...title0(), text: 'Mine' }, 'Mine'],
])('%s', (_, look, text) => {
  expect(withoutSample(look)).toEqual({ ...look, text });
  // The stage reads it on every drawing, and a new record would draw it again without end.
  expect(withoutSample(look)).toBe(withoutSample(look));
});
