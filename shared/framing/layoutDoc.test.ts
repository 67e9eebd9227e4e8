import fc from 'fast-check';
import { expect, test } from 'vitest';
import { always } from '../../tests/drivers/always.ts';
import { anyTimeline } from '../../tests/drivers/records/anyTimeline.ts';
import { frozen } from '../../tests/drivers/records/frozen.ts';
import type { LayoutDoc, LayoutRegion } from '../records/framing.ts';
import { docToTimeline, timelineToDoc } from './layoutDoc.ts';
import { cropAt } from './rectAt.ts';

const region = (change: Partial<LayoutRegion> = {}): LayoutRegion => ({
  track: 0,
  slot: 0,
  w: 0.5,
  h: 1,
  keyframes: [{ t: 0, x: 0.25, y: 0 }],
  ...change,
});

const docOf = (
  segments: [start: number, end: number, ...regions: LayoutRegion[]][],
  sourceWidth = 1920,
): LayoutDoc =>
  frozen({
    version: 2,
    sourceWidth,
    sourceHeight: 1080,
    segments: segments.map(([start, end, ...regions]) => ({
      start,
      end,
      layout: regions.length > 1 ? 'split' : 'single',
      regions,
    })),
  });

test('the engine framing becomes fractions of four decimals, without its confidence and speakers', () => {
  const doc = timelineToDoc(
    frozen({
      version: 1,
      width: 1920,
      height: 1080,
      speakers: { '0': { track: 3 } },
      segments: [
        {
          start: 0,
          end: 4,
          layout: 'single',
          punch: true,
          conf: 0.9,
          crops: [
            {
              track: 3,
              w: 606,
              h: 1080,
              keyframes: [
                { t: 0, x: 100, y: 0 },
                { t: 2, x: 0, y: 27, w: 303, h: 540 },
              ],
              face: [{ t: 1, x: 960, y: 540, h: 108 }],
            },
          ],
        },
      ],
    }),
  );
  expect(doc).toEqual({
    version: 2,
    sourceWidth: 1920,
    sourceHeight: 1080,
    segments: [
      {
        start: 0,
        end: 4,
        layout: 'single',
        punch: true,
        regions: [
          {
            track: 3,
            slot: 0,
            w: 0.3156,
            h: 1,
            keyframes: [
              { t: 0, x: 0.0521, y: 0 },
              { t: 2, x: 0, y: 0.025, w: 0.1578, h: 0.5 },
            ],
            face: [{ t: 1, x: 0.5, y: 0.5, h: 0.1 }],
          },
        ],
      },
    ],
  });
});

test.each([
  ['an odd width is rounded down to even', region(), 999, { w: 498, x: 250 }],
  ['a sliver keeps two pixels', region({ w: 0.0001 }), 1920, { w: 2, x: 480 }],
  [
    'a box past the right edge is pushed back',
    region({ keyframes: [{ t: 0, x: 0.9, y: 0 }] }),
    1920,
    { w: 960, x: 960 },
  ],
])('%s', (_, box, sourceWidth, expected) => {
  const [segment] = docToTimeline(docOf([[0, 1, box]], sourceWidth)).segments;
  expect(segment!.crops[0]!.keyframes[0]).toMatchObject(expected);
});

test('a clip takes its own stretch, keyed at both ends, top pane first', () => {
  const moving = region({
    slot: 1,
    track: 7,
    keyframes: [
      { t: 10, x: 0, y: 0 },
      { t: 20, x: 0.5, y: 0 },
    ],
  });
  const doc = docOf([
    [0, 12.02, region()],
    [12.02, 20, moving, region()],
    [20, 40, region()],
  ]);
  const { segments } = docToTimeline(doc, { offsetSec: -12, endSec: 6 });
  expect(segments).toHaveLength(1);
  // The 0.02 s that were left of the first segment go to the second: no frame stays without framing.
  expect(segments[0]).toMatchObject({ start: 0, end: 6, crops: [{ track: 0 }, { track: 7 }] });
  expect(segments[0]!.crops[1]!.keyframes).toEqual([
    { t: 0, x: 192, y: 0, w: 960, h: 1080 },
    { t: 6, x: 768, y: 0, w: 960, h: 1080 },
  ]);
});

test('timeline to document and back shows the same picture at every moment', () => {
  always(
    fc.property(anyTimeline, fc.double({ min: 0.001, max: 0.999, noNaN: true }), (timeline, part) => {
      const back = docToTimeline(timelineToDoc(timeline));
      expect(back.segments).toHaveLength(timeline.segments.length);
      timeline.segments.forEach((segment, i) => {
        const t = segment.start + (segment.end - segment.start) * part;
        segment.crops.forEach((crop, pane) => {
          const before = cropAt(crop, t);
          const after = cropAt(back.segments[i]!.crops[pane]!, t);
          for (const side of ['x', 'y', 'w', 'h'] as const)
            expect(Math.abs(after[side] - before[side]), side).toBeLessThan(3);
        });
      });
    }),
  );
});
