/*
 * Drives computeFrameLayout through one frozen timeline with a single and a split segment, and
 * compares the numbers for a pane of 300 by 540 pixels.
 */
import { expect, test } from 'vitest';
import type { ReframeTimeline } from '../../../shared/records/framing.ts';
import { frozen } from '../../../tests/drivers/records/frozen.ts';
import { computeFrameLayout } from './frameLayout.ts';

/**
 * A width of 600 in a pane of 300 gives a scale of 0.5, so an x of 300 becomes a tx of -150.
 */
const crop = (x: number, h: number) => ({ track: 0, w: 600, h, keyframes: [{ t: 0, x, y: 0 }] });
const timeline: ReframeTimeline = frozen({
  version: 1,
  width: 1920,
  height: 1080,
  segments: [
    { start: 0, end: 10, layout: 'single', crops: [crop(300, 1080)] },
    { start: 10, end: 20, layout: 'split', crops: [crop(300, 540), crop(900, 540)] },
  ],
});
const at = (t: number, secondTime = t) => computeFrameLayout(timeline, t, true, secondTime, 300, 540);

test('one person fills the stage', () => {
  expect(at(5)).toEqual({
    primary: { width: 960, height: 540, tx: -150, ty: -0 },
    paneA: { inset: '0' },
    paneB: null,
    reseekSecondary: false,
    playSecondary: false,
  });
});

// Segments include their start but not their end, so 10 already belongs to the split one. A drift
// of 0.05 s is within the tolerance of 0.08 s, and 0.1 s is not.
test('two people share it, and the second video is brought back when it drifts', () => {
  expect(at(10, 10.05)).toMatchObject({
    primary: { tx: -150 },
    paneA: { inset: '0 0 270px 0' },
    paneB: { inset: '270px 0 0 0', display: 'block', transform: { tx: -450 } },
    reseekSecondary: false,
    playSecondary: true,
  });
  expect(at(10, 10.1).reseekSecondary).toBe(true);
});

// The scale is then 300 / 1920 = 0.15625, which makes the height 1080 * 0.15625 = 168.75.
test('outside every segment the whole source shows', () => {
  expect(at(25)).toMatchObject({ primary: { width: 300, height: 168.75 }, paneB: null });
});
