/*
 * Runs the kill driver once and demands that it report neither lost saves nor leftover files.
 */
import { expect, test } from 'vitest';
import { killDuringSaves } from '../../../tests/drivers/killedSaves.ts';

test('a host that is killed while it saves leaves the last confirmed save or a later one, and no other file', async () => {
  expect(await killDuringSaves(36)).toMatchObject({ losses: [], leftOver: [] });
});
