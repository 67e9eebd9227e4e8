/*
 * Pins the rules that the rig helpers keep: a path stands in one place only, removing a file edits
 * either the leading files or the extra ones, and a remembered rig is repaired or refused. The
 * last two tables check a single camera's sound range and how its files were placed.
 */
import { expect, test } from 'vitest';
import { NO_EXTRA } from '../../../../shared/multicam/rig.ts';
import type { AnalysedCamera } from '../../../../shared/records/multicam.ts';
import { clockPlacedOnly, soundCovers } from './cameraChecks.ts';
import { addFilesToCamera, cleanExtra, removeFileFromCamera } from './cameraRig.ts';
import { parseRig } from './storedRig.ts';

const RIG = { cameras: ['a', 'b'], extraFiles: { b: ['c', 'd'] } };

test('no file stands twice in a rig', () => {
  // Of b's extras only "c" stays: "a" already leads a camera, the second "c" is a repeat and the
  // empty path is dropped. "x" goes because it is no camera of the rig.
  expect(cleanExtra(['a', 'b'], { b: ['c', 'a', 'c', ''], x: ['y'] })).toEqual({ b: ['c'] });
  expect(cleanExtra(['a', 'b'], { a: ['b'] })).toBe(NO_EXTRA);
  expect(addFilesToCamera(RIG, 0, ['c', 'b']).error).toBe('Those files are already in this rig.');
  expect(addFilesToCamera(RIG, 0, ['e', 'c', 'e']).extraFiles).toEqual({ a: ['e'], b: ['c', 'd'] });
});

// When the leading file goes, the camera's first extra file takes its place and the remaining
// extras move under the new key. A camera's only file is not removed here; the edit reports
// removesCamera instead.
test.each([
  [1, 'b', { cameras: ['a', 'c'], extraFiles: { c: ['d'] }, removesCamera: false }],
  [1, 'c', { cameras: ['a', 'b'], extraFiles: { b: ['d'] }, removesCamera: false }],
  [0, 'a', { ...RIG, removesCamera: true }],
  [0, 'c', { ...RIG, removesCamera: false, error: 'That file is not on this camera.' }],
])('removing from camera %d the file %s', (index, path, edit) =>
  expect(removeFileFromCamera(RIG, index, path)).toEqual(edit),
);

test('a remembered rig is repaired where it can be, and else ignored', () => {
  // In turn: no camera, a repeated path, an empty path, a path that is not a string.
  for (const cameras of [[], ['a', 'a'], ['a', ''], ['a', 1]]) expect(parseRig({ cameras })).toBeNull();
  expect(parseRig({ ...RIG, cutPace: 'wild', wideFrequency: 'off', reactions: 1, wideIndex: 2 })).toEqual({
    ...RIG,
    ...{ cutPace: 'normal', wideFrequency: 'off', reactions: false, slowZoom: false, wideIndex: null },
  });
});

test.each([
  [-0.2, 0, false],
  [0, 0, true],
  [1, 60.96, true],
  [1, 60.94, false],
])('a camera at offset %d that is %d s long covers a minute: %s', (offsetSec, durationSec, covers) =>
  expect(soundCovers({ offsetSec } as AnalysedCamera, { start: 0, end: 60 }, durationSec)).toBe(covers),
);

test.each([
  ['metadata', 'audio', ['one.mp4']],
  ['audio', 'audio', null],
  ['metadata', 'metadata', null],
])('an uncertain file placed by %s beside one placed by %s names %j', (first, second, names) => {
  const segments = [
    { path: '/x/one.mp4', placedBy: first, syncConfidence: 0.1 },
    { path: '/x/two.mp4', placedBy: second, syncConfidence: 0.8 },
  ];
  expect(clockPlacedOnly({ segments } as AnalysedCamera)).toEqual(names);
});
