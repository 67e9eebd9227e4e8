/*
 * Checks that either flag alone makes a framing worth saving, and that without both it is not.
 */
import { expect, test } from 'vitest';
import { isWorthSaving } from './isWorthSaving.ts';

test.each([
  ['as the engine made it', false, false, false],
  ['derived again', true, false, true],
  ['set by hand, reset, and brought back by Undo', false, true, true],
])('framing %s', (_, dirty, handEdited, worth) => {
  expect(isWorthSaving({ dirty, handEdited })).toBe(worth);
});
