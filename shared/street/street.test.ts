import { expect, it } from 'vitest';
import { isFaceScanToken, parseFaceScan, parseFaceScanRequest, parseSavedFaceScan } from './faceScan.ts';
import { normaliseCleared, normaliseIndexMap, normaliseScans } from './recordFields.ts';

const sample = (t: number) => ({ t, x: 0.5, y: 0.4, h: 0.2 });
const track = { track: 3, spans: [[0, 2, 'x']], samples: [{ ...sample(1), id: 7 }, sample(0)] };
const answer = (patch: object = {}) => ({
  version: 1,
  width: 640,
  height: 360,
  fps: 5,
  tracks: [track],
  ...patch,
});

it('reads a fresh scan, and the same scan when it was saved', () => {
  const scan = parseFaceScan(answer());
  expect(scan).toEqual({
    version: 1,
    width: 640,
    height: 360,
    sampleFps: 5,
    tracks: [{ track: 100_003, spans: [[0, 2]], samples: [sample(0), sample(1)] }],
  });
  expect(parseSavedFaceScan(scan)).toEqual(scan);
  expect(normaliseScans({ a: scan, b: answer() })).toEqual({ a: scan });
  expect(normaliseScans({ b: answer({ sampleFps: 5 }) })).toBeNull();
});

it.each([
  { version: 2 },
  { width: 0 },
  { fps: '5' },
  { tracks: Array.from({ length: 65 }, () => track) },
  { tracks: [{ ...track, track: -1 }] },
  { tracks: [{ ...track, spans: [[2, 1]] }] },
  { tracks: [track, { ...track, samples: [{ t: 0, x: 0, y: 0 }] }] },
])('takes no scan with %j', (patch) => {
  expect(parseFaceScan(answer(patch))).toBeNull();
});

it.each([
  [{ end: 600 }, { end: 600 }],
  [{ end: 5, maxPeople: null }, { end: 5 }],
  [
    { end: 5, maxPeople: 4 },
    { end: 5, maxPeople: 4 },
  ],
  [{ end: 0 }, null],
  [{ end: Number.POSITIVE_INFINITY }, null],
  [{ end: 5, maxPeople: 5 }, null],
  [{ end: 5, maxPeople: '2' }, null],
])('reads the request %j as %j', (raw, request) => {
  expect(parseFaceScanRequest(raw)).toEqual(request);
});

it('keeps of loaded records only what can be meant', () => {
  expect(normaliseCleared(['2', '2', 'x', 3, '10'])).toEqual(['2', '10']);
  expect(normaliseIndexMap({ 1: 'ada', 2: '', x: 'bob', 3: 4 })).toEqual({ 1: 'ada' });
  expect([isFaceScanToken('a-'.repeat(32)), isFaceScanToken('a'.repeat(65)), isFaceScanToken('a b')]).toEqual(
    [true, false, false],
  );
});
