import { expect, test } from 'vitest';
import { DEFAULT_PUNCH_RHYTHM, streetPunchKey } from './punchRhythm.ts';
import { isAddedTrack, isScanTrack } from './tracks.ts';

test('framings made with different rhythms have different keys', () => {
  expect(streetPunchKey(DEFAULT_PUNCH_RHYTHM)).toBe('v2/800/500/1/1400/45/12');
  expect(streetPunchKey({ ...DEFAULT_PUNCH_RHYTHM, reactions: false })).toBe('v2/800/500/0/1400/45/12');
});

test('track numbers tell where a face comes from', () => {
  expect([999, 1000, 99_999, 100_000].map(isAddedTrack)).toEqual([false, true, true, false]);
  expect([1000, 99_999, 100_000].map(isScanTrack)).toEqual([false, false, true]);
});
