import { expect, test } from 'vitest';
import { docOf, FULL_HD, regionOf, segmentOf, shows } from '../../../tests/drivers/records/framingDocs.ts';
import { addSpeakerFrom, removeSpeakerFrom, swapSpeakerFrom, trackCenterNear } from './peopleOnScreen.ts';

const doc = docOf(segmentOf(0, 10, 0), segmentOf(10, 20, 1), segmentOf(20, 30, [0, 1]), segmentOf(30, 40, 0));

test.each([
  [
    'a second person joins until two are shown anyway',
    addSpeakerFrom(doc, 4, ...FULL_HD),
    '0-4 single 0, 4-10 split 0+1, 10-20 split 1+0, 20-30 split 0+1, 30-40 single 0',
  ],
  [
    'taking away the top person leaves the bottom one',
    removeSpeakerFrom(doc, 25, 0, ...FULL_HD),
    '0-10 single 0, 10-20 single 1, 20-25 split 0+1, 25-30 single 1, 30-40 single 0',
  ],
  [
    'a person is switched wherever they are shown alone from there on',
    swapSpeakerFrom(doc, 5, ...FULL_HD),
    '0-5 single 0, 5-10 single 1, 10-20 single 1, 20-30 split 0+1, 30-40 single 1',
  ],
])('%s', (_, next, expected) => {
  expect(shows(next)).toBe(expected);
});

test('where there is nothing to change the very same document comes back', () => {
  expect(addSpeakerFrom(doc, 25, ...FULL_HD)).toBe(doc);
  expect(removeSpeakerFrom(doc, 5, 0, ...FULL_HD)).toBe(doc);
  expect(swapSpeakerFrom(doc, 25, ...FULL_HD)).toBe(doc);
  expect(addSpeakerFrom(doc, 50, ...FULL_HD)).toBe(doc);
});

test.each([
  ['a new track, one above', segmentOf(0, 9, 0), 1],
  ['track 0 when only the whole shot was framed', segmentOf(0, 9, -2), 0],
])('a person nobody framed yet gets %s', (_, segment, track) => {
  expect(addSpeakerFrom(docOf(segment), 0, ...FULL_HD).segments[0]!.regions[1]!.track).toBe(track);
});

test('new boxes are held by hand, centred on the person, inside the frame', () => {
  const [, pane] = addSpeakerFrom(docOf(segmentOf(0, 10, 0)), 0, ...FULL_HD).segments[0]!.regions;
  expect(pane).toMatchObject({ slot: 1, mode: 'manual', w: 0.6328125, h: 1, keyframes: [{ t: 5, y: 0 }] });
  expect(pane!.keyframes[0]!.x).toBeCloseTo(0.18359375, 9);

  const swapped = swapSpeakerFrom(doc, 0, ...FULL_HD).segments[0]!.regions[0]!;
  expect(swapped.keyframes[0]!.x).toBeCloseTo(0.1, 9);
});

test('a person is looked for in the nearest segment that frames them', () => {
  const moving = regionOf(5, 0, {
    w: 0.2,
    h: 1,
    keyframes: [
      { t: 10, x: 0, y: 0 },
      { t: 20, x: 0.8, y: 0 },
    ],
  });
  const far = docOf(segmentOf(0, 9, 1), segmentOf(10, 20, 5, { regions: [moving] }), segmentOf(20, 30, 1));
  expect(trackCenterNear(far, 5, 2)).toEqual({ x: 0.1, y: 0.5 });
  expect(trackCenterNear(far, 5, 28)).toEqual({ x: 0.9, y: 0.5 });
  expect(trackCenterNear(far, 8, 28)).toBeNull();
});
