import { expect, test } from 'vitest';
import { centreCropTimeline, wholeShotDoc } from './wholeShot.ts';

test.each([
  ['a wide source keeps its height', 1920, 1080, { x: 656, y: 0, w: 606, h: 1080 }],
  ['a portrait source is kept whole', 1080, 1920, { x: 0, y: 0, w: 1080, h: 1920 }],
  ['a source narrower than 9:16 keeps its width', 900, 1920, { x: 0, y: 160, w: 900, h: 1600 }],
])('%s', (_, width, height, box) => {
  const { segments } = centreCropTimeline(width, height, 8);
  expect(segments).toEqual([
    {
      start: 0,
      end: 8,
      layout: 'single',
      crops: [
        {
          track: -2,
          w: box.w,
          h: box.h,
          keyframes: [
            { t: 0, ...box },
            { t: 8, ...box },
          ],
        },
      ],
    },
  ]);
});

test('an unknown length gives an empty segment, not an endless one', () => {
  expect(wholeShotDoc(1920, 1080, Number.NaN).segments).toMatchObject([{ start: 0, end: 0 }]);
});
