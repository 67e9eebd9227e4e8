import { expect, it } from 'vitest';
import { inlineRowKeyAction } from './inlineRowKeys.ts';

it.each([
  ['Escape', { typing: true }, 'close'],
  ['s', { typing: true }, 'pass'],
  [' ', { inRowControl: true }, 'pass'],
  [' ', {}, 'swallow'],
  ['2', { inRowControl: true }, 'swallow'],
  ['Backspace', {}, 'swallow'],
  ['Tab', {}, 'pass'],
])('an open inline row answers %j in %j with %s', (key, where, action) => {
  const press = { key, altKey: false, ctrlKey: false, metaKey: false, shiftKey: false };
  expect(inlineRowKeyAction(press, { typing: false, inRowControl: false, ...where })).toBe(action);
});
