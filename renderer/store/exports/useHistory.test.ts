/*
 * Checks that a restored history goes behind newer exports and skips paths they already list.
 */
import { expect, it } from 'vitest';
import { useHistory } from './useHistory.ts';

it('lists a file once that was exported again before the cleared list came back', () => {
  const { record, clear, restore } = useHistory.getState();
  record(['/a.mp4', '/b.mp4']);
  const { items } = useHistory.getState();
  clear();
  record(['/b.mp4']);
  // Of the two old items, only /a.mp4 is still absent from the list.
  restore(items);
  expect(useHistory.getState().items.map(({ path }) => path)).toEqual(['/b.mp4', '/a.mp4']);
});
