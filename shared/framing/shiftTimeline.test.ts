import fc from 'fast-check';
import { expect, test } from 'vitest';
import { always } from '../../tests/drivers/always.ts';
import { anyTimeline } from '../../tests/drivers/records/anyTimeline.ts';
import { cropAt } from './rectAt.ts';
import { shiftTimeline } from './shiftTimeline.ts';

test('a clip of a framed source shows what the source shows, without a gap', () => {
  const part = fc.double({ min: 0, max: 1, noNaN: true });
  always(
    fc.property(anyTimeline, part, part, part, (timeline, from, length, moment) => {
      const total = timeline.segments.at(-1)!.end;
      const start = from * (total - 0.2);
      const clipSec = 0.1 + length * (total - start - 0.1);
      const { segments } = shiftTimeline(timeline, -start, clipSec);
      expect(segments[0]!.start).toBe(0);
      expect(segments.at(-1)!.end).toBeCloseTo(clipSec, 6);

      const t = moment * clipSec;
      const shown = segments.find((segment) => t <= segment.end)!;
      const source = timeline.segments.find((segment) => t + start <= segment.end)!;
      // Next to a cut the clip may show a neighbour's framing for less than 0.05 s.
      if (Math.min(t + start - source.start, source.end - t - start) < 0.051) return;
      shown.crops.forEach((crop, pane) => {
        // At the very moment of a jump either side is right.
        if (crop.keyframes.some((keyframe) => Math.abs(keyframe.t - t) < 1e-6)) return;
        const now = cropAt(crop, t);
        const before = cropAt(source.crops[pane]!, t + start);
        for (const side of ['x', 'y', 'w', 'h'] as const)
          expect(Math.abs(now[side] - before[side]), side).toBeLessThanOrEqual(1);
      });
    }),
  );
});
