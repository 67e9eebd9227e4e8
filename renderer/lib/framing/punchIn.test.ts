import { describe, expect, test } from 'vitest';
import type { FaceSample, LayoutRegion } from '../../../shared/records/framing.ts';
import { docOf, regionOf, segmentOf, shows } from '../../../tests/drivers/records/framingDocs.ts';
import { frozen } from '../../../tests/drivers/records/frozen.ts';
import { faceSizedBox } from './faceBox.ts';
import { punchAmountOf, punchCeilingOf, stepperLocked } from './punchAmount.ts';
import { applyPunch, framedTrackAt, setPunchAt, setPunchFrom } from './punchIn.ts';
import { clampPunch, punchTargetOf } from './punchLevels.ts';
import { punchRuns } from './punchRuns.ts';

const face = (h: number, ...at: [t: number, x: number, y: number][]): { face: FaceSample[] } => ({
  face: at.map(([t, x, y]) => ({ t, x, y, h })),
});
const facing = (track: number, change: Partial<LayoutRegion> = {}): Partial<{ regions: LayoutRegion[] }> => ({
  regions: [regionOf(track, 0, { ...face(0.1, [0, 0.5, 0.3]), ...change })],
});
const REST_W = 0.31640625;

describe('a face sizes the box', () => {
  const doc = docOf(segmentOf(0, 9, 0));
  test.each([
    ['medium: 5.5 face heights', 0.1, punchTargetOf('medium'), { w: 0.1740234375, h: 0.55, anchor: 0.42 }],
    ['never narrower than the least box', 0.05, punchTargetOf('tight'), { w: 0.15, h: 0.4741, anchor: 0.42 }],
    ['an amount', 0.1, { amount: 1.5 }, { w: 0.2109375, h: 0.6667, anchor: 0.42 }],
    ['off', 0.1, punchTargetOf('off'), { w: REST_W, h: 1, anchor: 0.5 }],
    ['an amount below 1', 0.1, { amount: 0.2 }, { w: REST_W, h: 1, anchor: 0.5 }],
  ])('%s', (_, faceH, target, expected) => {
    const box = faceSizedBox(doc, regionOf(0, 0, face(faceH, [0, 0.5, 0.5])), target)!;
    for (const side of ['w', 'h', 'anchor'] as const) expect(box[side]).toBeCloseTo(expected[side], 4);
  });
});

test('each pin frames the face nearest to its time, a little above the middle', () => {
  const doc = docOf(
    segmentOf(0, 9, 0, {
      punch: true,
      regions: [
        regionOf(0, 0, {
          ...face(0.1, [0, 0.5, 0.3], [9, 0.02, 0.3]),
          keyframes: [
            { t: 0, x: 0, y: 0 },
            { t: 8, x: 0, y: 0 },
          ],
        }),
      ],
    }),
  );
  const [first, second] = applyPunch(doc, punchTargetOf('medium')).segments[0]!.regions[0]!.keyframes;
  expect(first!.x).toBeCloseTo(0.5 - 0.1740234375 / 2, 9);
  expect(first!.y).toBeCloseTo(0.069, 9);
  expect(second!.x).toBe(0);
});

test('only marked shots of one person punch in; hands off what the user placed', () => {
  const doc = docOf(
    segmentOf(0, 5, 0, { punch: true }),
    segmentOf(5, 10, 0),
    segmentOf(10, 15, [0, 1], { punch: true }),
    segmentOf(15, 20, 0, { punch: true, regions: [regionOf(0, 0.3, { mode: 'manual', w: 0.2 })] }),
    segmentOf(20, 25, 0, { punch: true, ...facing(0) }),
  );
  const punched = frozen(applyPunch(doc, punchTargetOf('medium')));
  const amounts = punched.segments.map((segment) =>
    punchAmountOf(punched, segment, segment.regions[0]!, segment.start),
  );
  expect(amounts.map((amount) => Math.round(amount * 1000) / 1000)).toEqual([1.3, 1, 1, 1.582, 1.818]);
  expect(punched.segments[3]).toBe(doc.segments[3]);
  expect(applyPunch(punched, punchTargetOf('medium'))).toBe(punched);
});

test('punching in from the playhead goes on while the same person is shown alone', () => {
  const doc = docOf(
    segmentOf(0, 10, 0),
    segmentOf(10, 20, 0),
    segmentOf(20, 30, 1),
    segmentOf(30, 40, [0, 1]),
  );
  const next = setPunchFrom(doc, 5, 1.5);
  expect(shows(next)).toBe('0-5 single 0, 5-10 single 0, 10-20 single 0, 20-30 single 1, 30-40 split 0+1');
  expect(punchRuns(next).map(({ start, amount }) => [start, Math.round(amount * 100) / 100])).toEqual([
    [0, 1],
    [5, 1.5],
    [20, 1],
    [30, 1],
  ]);
  expect(setPunchFrom(doc, 30, 1.5)).toBe(doc);
  expect(setPunchFrom(doc, 99, 1.5)).toBe(doc);
  expect(setPunchFrom(doc, 10, 1)).toBe(doc);
});

test('a step of the stepper changes the shot at the playhead only', () => {
  const doc = docOf(segmentOf(0, 10, 0), segmentOf(10, 20, 0));
  const next = setPunchAt(doc, 12, 1.2);
  expect(next.segments[0]).toBe(doc.segments[0]);
  expect(punchAmountOf(next, next.segments[1]!, next.segments[1]!.regions[0]!, 12)).toBeCloseTo(1.2, 9);
  expect(setPunchAt(doc, 25, 1.2)).toBe(doc);
  expect(punchCeilingOf(doc)).toBe(2.109375);
  expect([framedTrackAt(doc, 12), framedTrackAt(doc, 25)]).toEqual([0, -1]);
  expect([segmentOf(0, 1, 0), segmentOf(0, 1, -2), segmentOf(0, 1, [0, 1]), null].map(stepperLocked)).toEqual(
    [false, true, true, true],
  );
});

test('the lane joins neighbours that are nearly as close, never across a gap', () => {
  const at = (start: number, end: number, amount: number) =>
    segmentOf(start, end, 0, { regions: [regionOf(0, 0, { w: REST_W / amount })] });
  const runs = (...segments: ReturnType<typeof at>[]) => punchRuns(docOf(...segments)).length;
  expect(runs(at(0, 1, 1.3), at(1, 2, 1.31))).toBe(1);
  expect(runs(at(0, 1, 1.3), at(1, 2, 1.33))).toBe(2);
  expect(runs(at(0, 1, 1.3), at(1.1, 2, 1.3))).toBe(2);
});

test('amounts stay between rest and the narrowest box', () => {
  expect([10, Number.NaN, 0.3].map(clampPunch)).toEqual([1 / 0.15, 1, 1]);
});
