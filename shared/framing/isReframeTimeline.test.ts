import { expect, test } from 'vitest';
import { changed } from '../../tests/drivers/records/changed.ts';
import type { LayoutDoc, ReframeTimeline } from '../records/framing.ts';
import { isLayoutDocShape } from './isLayoutDocShape.ts';
import { isReframeTimeline } from './isReframeTimeline.ts';

const crop = {
  track: 0,
  w: 606,
  h: 1080,
  keyframes: [{ t: 0, x: 0, y: 0 }],
  face: [{ t: 0, x: 1, y: 1, h: 1 }],
};
const timeline: ReframeTimeline = {
  version: 1,
  width: 1920,
  height: 1080,
  segments: [{ start: 0, end: 4, layout: 'single', crops: [crop] }],
};
const doc: LayoutDoc = {
  version: 2,
  sourceWidth: 1920,
  sourceHeight: 1080,
  segments: [{ start: 0, end: 4, layout: 'single', regions: [{ ...crop, slot: 0 }] }],
};

test.each([
  ['another version', 'version', 2],
  ['no segments', 'segments', []],
  ['an unknown layout', 'segments.0.layout', 'grid'],
  ['a split with one crop', 'segments.0.layout', 'split'],
  ['an endless segment', 'segments.0.end', Number.POSITIVE_INFINITY],
  ['a keyframe without a place', 'segments.0.crops.0.keyframes.0.x', undefined],
  ['a keyframe with a broken size', 'segments.0.crops.0.keyframes.0.w', null],
  ['a broken face', 'segments.0.crops.0.face', [{}]],
])('a timeline with %s is refused', (_, path, value) => {
  expect(isReframeTimeline(timeline)).toBe(true);
  expect(isReframeTimeline(changed(timeline, path, value))).toBe(false);
});

test.each([
  ['no source size', 'sourceWidth', 0],
  ['an unknown mode', 'segments.0.regions.0.mode', 'held'],
  ['a region without a slot', 'segments.0.regions.0.slot', undefined],
  ['no regions', 'segments.0.regions', undefined],
])('a document with %s is refused', (_, path, value) => {
  expect(isLayoutDocShape(doc)).toBe(true);
  expect(isLayoutDocShape(changed(doc, path, value))).toBe(false);
});
