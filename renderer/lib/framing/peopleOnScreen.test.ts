/*
 * Checks adding, removing and switching the people shown from a given time on. The first half
 * works on plain documents, where tracks alone tell who is framed, and compares short texts of who
 * shows when. The second half also passes the engine's timeline, whose faces say which person
 * stands where even when track numbers change between shots. There the results are compared as box
 * centres in pixels.
 */
import { expect, test } from 'vitest';
import { timelineToDoc } from '../../../shared/framing/layoutDoc.ts';
import type { LayoutDoc, ReframeTimeline, SeenFace } from '../../../shared/records/framing.ts';
import { docOf, FULL_HD, regionOf, segmentOf, shows } from '../../../tests/drivers/records/framingDocs.ts';
import { addSpeakerFrom, removeSpeakerFrom, swapSpeakerFrom, trackCenterNear } from './peopleOnScreen.ts';

/**
 * Someone alone, the other alone, both, and the first alone again: a change made early has to
 * decide at each of these how far it reaches.
 */
const doc = docOf(segmentOf(0, 10, 0), segmentOf(10, 20, 1), segmentOf(20, 30, [0, 1]), segmentOf(30, 40, 0));

// The three edits reach differently far. Adding stops at the segment that is split already, so
// 30-40 stays single. Removing ends with the split stretch. Switching passes over the split
// segment and goes on at 30, and it leaves 10-20 as it is, because person 1 is shown there
// already.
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

// In turn: two are shown already, only one is left, nobody is shown alone, and the time lies past
// the end.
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
  // Of 1920 pixels, 0.6328125 is 1215, which with a height of 1080 makes 9:8, the shape of half a
  // 9:16 picture. The pin is at the middle of the segment.
  expect(pane).toMatchObject({ slot: 1, mode: 'manual', w: 0.6328125, h: 1, keyframes: [{ t: 5, y: 0 }] });
  // This is (1 - 0.6328125) / 2, so the box is centred in the frame.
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
  // The time 2 lies before the segment that frames track 5, so its first position counts: 0 plus
  // half the width of 0.2. From 28 it is the last one, 0.8 + 0.1.
  expect(trackCenterNear(far, 5, 2)).toEqual({ x: 0.1, y: 0.5 });
  expect(trackCenterNear(far, 5, 28)).toEqual({ x: 0.9, y: 0.5 });
  expect(trackCenterNear(far, 8, 28)).toBeNull();
});

/** A wide shot, a close-up of its left person, and a second wide shot from the other side. */
const seen: ReframeTimeline = (() => {
  const face = (person: number, track: number, x: number): SeenFace => ({ person, track, x, y: 400, h: 200 });
  // A crop 606 pixels wide has its middle 303 to the right of its x, so 177, 657 and 1137 centre
  // on 480, 960 and 1440.
  const shot = (start: number, track: number, x: number, faces?: SeenFace[]) => ({
    ...{ start, end: start + 10, layout: 'single' as const },
    crops: [{ track, w: 606, h: 1080, keyframes: [{ t: start, x, y: 0 }] }],
    ...(faces && { faces }),
  });
  // In the last two shots the people have changed sides and carry new tracks, so only `person`
  // connects them with the first shot. The second shot has no faces.
  return {
    ...{ version: 1, width: 1920, height: 1080 },
    segments: [
      shot(0, 0, 177, [face(0, 0, 480), face(1, 1, 1440)]),
      shot(10, 2, 657),
      shot(20, 1, 177, [face(0, 3, 1440), face(1, 4, 480)]),
      shot(30, 3, 1137, [face(0, 3, 1440), face(1, 4, 480)]),
    ],
  };
})();

/** The middle of each box, in pixels of the source. */
const places = ({ segments }: LayoutDoc): number[][] =>
  segments.map(({ regions }) =>
    regions.map(({ w, keyframes: [at] }) => Math.round((at!.x + (at!.w ?? w) / 2) * 1920)),
  );

test('the other person is found in every shot that shows both', () => {
  const framed = timelineToDoc(seen);
  const swapped = swapSpeakerFrom(framed, 0, ...FULL_HD, seen);
  // The switch settles on person 1 for all shots with faces instead of flipping each one: the
  // third shows that person already and stays at 480. The shot without faces keeps its place.
  expect(places(swapped)).toEqual([[1440], [960], [480], [480]]);
  expect(places(swapSpeakerFrom(swapped, 0, ...FULL_HD, seen))).toEqual([[480], [960], [1440], [1440]]);

  // The person shown first stays in the top pane after the sides change, hence 1440 before 480 in
  // the later shots.
  const both = addSpeakerFrom(framed, 0, ...FULL_HD, seen);
  expect(places(both)).toEqual([[480, 1440], [960], [1440, 480], [1440, 480]]);
  // Nobody shows in both panes.
  for (const { w } of both.segments[0]!.regions) expect(w * 1920).toBeLessThanOrEqual(960);
});

test('the two panes stand still from turn to turn, until somebody moves away', () => {
  const [wide] = seen.segments;
  // Each turn moves both faces by `dx` to the right and half as much up, and makes them a quarter
  // of it taller.
  const turn = (start: number, dx: number) => {
    const faces = wide!.faces!.map((face) => ({
      ...face,
      x: face.x + dx,
      y: face.y - dx / 2,
      h: face.h + dx / 4,
    }));
    return { ...wide!, start, end: start + 10, faces };
  };
  const turns = { ...seen, segments: [turn(0, 0), turn(10, 30), turn(20, 50), turn(30, 120)] };
  const boxes = addSpeakerFrom(timelineToDoc(turns), 0, ...FULL_HD, turns).segments.map(({ regions }) =>
    regions.map(({ w, h, keyframes: [at] }) => [at!.x, at!.y, w, h]),
  );
  // Shifts of 30 and 50 pixels keep the boxes of the first turn exactly; the shift of 120 gives
  // new ones.
  expect(boxes.slice(1, 3)).toEqual([boxes[0], boxes[0]]);
  expect(boxes[3]).not.toEqual(boxes[0]);
});

test('a box that was dragged to somebody shows them, whatever its track says', () => {
  const framed = timelineToDoc(seen);
  const [first] = framed.segments;
  // An x of 0.6 is pixel 1152, so the box reaches over the face at 1440 but not the one at 480,
  // which its track still names.
  const dragged = { ...first!.regions[0]!, mode: 'manual' as const, keyframes: [{ t: 5, x: 0.6, y: 0 }] };
  const doc = { ...framed, segments: [{ ...first!, regions: [dragged] }] };
  expect(places(swapSpeakerFrom(doc, 0, ...FULL_HD, seen))).toEqual([[480]]);
  expect(places(addSpeakerFrom(doc, 0, ...FULL_HD, seen))).toEqual([[1440, 480]]);
});
