import { expect, test } from 'vitest';
import { docOf, segmentOf, shows } from '../../../tests/drivers/records/framingDocs.ts';
import { layoutRuns, trackOrder } from './layoutRuns.ts';
import { retimeBoundary, segmentIndexAt, splitSegmentAt, updateRegion } from './segments.ts';

const doc = docOf(segmentOf(2, 12, 0), segmentOf(12, 20, [0, 1]));

test.each([
  ['in the middle of a segment', 7, 7, '2-7 single 0, 7-12 single 0, 12-20 split 0+1'],
  ['next to its start', 12.1, 12, null],
  ['next to its end', 11.9, 12, null],
  ['before everything', 0, 2, null],
  ['after everything', 30, 20, null],
])('splitting %s', (_, t, boundary, expected) => {
  const split = splitSegmentAt(doc, t);
  expect(split.boundary).toBe(boundary);
  if (expected) expect(shows(split.doc)).toBe(expected);
  else expect(split.doc).toBe(doc);
});

test('both halves of a split show the very same regions', () => {
  const [first, second] = splitSegmentAt(doc, 7).doc.segments;
  expect(first!.regions).toBe(second!.regions);
  expect(splitSegmentAt(docOf(), 3)).toEqual({ doc: docOf(), boundary: 3 });
});

const four = docOf(segmentOf(0, 5, 0), segmentOf(5, 10, 0), segmentOf(10, 15, 1), segmentOf(15, 20, 1));

test.each([
  ['to the right', 12, '0-5 single 0, 5-12 single 0, 12-15 single 1, 15-20 single 1'],
  ['past a segment on the left', 4, '0-4 single 0, 4-15 single 1, 15-20 single 1'],
  ['past a segment on the right', 16, '0-5 single 0, 5-16 single 0, 16-20 single 1'],
  ['no further than the shortest stretch', -9, '0-0.2 single 0, 0.2-15 single 1, 15-20 single 1'],
])('a boundary moves %s', (_, t, expected) => {
  expect(shows(retimeBoundary(four, 1, t))).toBe(expected);
});

test('a boundary that cannot move leaves the document', () => {
  expect(retimeBoundary(four, 1, 10)).toBe(four);
  expect(retimeBoundary(four, 3, 10)).toBe(four);
  const tight = docOf(segmentOf(0, 0.1, 0), segmentOf(0.1, 0.3, 1));
  expect(retimeBoundary(tight, 0, 0.2)).toBe(tight);
});

test('a region change touches only its own segment', () => {
  const next = updateRegion(doc, 1, 1, (region) => ({ ...region, track: 9 }));
  expect(shows(next)).toBe('2-12 single 0, 12-20 split 0+9');
  expect(next.segments[0]).toBe(doc.segments[0]);
  expect(updateRegion(doc, 1, 1, (region) => region)).toBe(doc);
});

test('lanes see runs of what looks the same', () => {
  expect(segmentIndexAt(four, 5)).toBe(1);
  expect(segmentIndexAt(four, 20)).toBe(-1);
  expect(layoutRuns(four)).toEqual([
    { start: 0, end: 10, layout: 'single', track: 0, lastSeg: 1 },
    { start: 10, end: 20, layout: 'single', track: 1, lastSeg: 3 },
  ]);
  expect(trackOrder(docOf(segmentOf(0, 1, 4), segmentOf(1, 2, [-2, 4])))).toEqual([4, -2]);
});
