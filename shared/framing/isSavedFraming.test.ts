import { expect, test } from 'vitest';
import { changed } from '../../tests/drivers/records/changed.ts';
import { isSavedFraming } from './isSavedFraming.ts';
import { centreCropTimeline } from './wholeShot.ts';

const saved = { start: 2, end: 9, maxPeople: null, timeline: centreCropTimeline(1920, 1080, 10) };

test.each([
  ['maxPeople', null, true],
  ['maxPeople', 2, true],
  ['maxPeople', 0, false],
  ['maxPeople', 1.5, false],
  ['end', 2, false],
  ['timeline.segments', [], false],
])('saved framing with %s = %j may be used: %s', (path, value, isSound) => {
  expect(isSavedFraming(changed(saved, path, value))).toBe(isSound);
});
