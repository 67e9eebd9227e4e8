/*
 * Checks that the master shot, its chips and the people cards agree on who is in an interview, and
 * that markers, clicks and thumbnails land in the right place. The fixtures put a framing, a face
 * scan and an added person over the same 700 seconds. interview() runs them through scanShownOf
 * once and hands that result to the faces and the tracks, so a case differs by mode, patched facts
 * or named faces. Many expected numbers follow from the fixtures' positions, so moving one changes
 * several cases.
 */
import { describe, expect, it } from 'vitest';
import type { LayoutDoc, LayoutSegment } from '../../../../shared/records/framing.ts';
import type { FaceScan, FaceTrack } from '../../../../shared/records/people.ts';
import { thumbCrop } from '../people/faceThumbs.ts';
import { personMarkers, spreadMarkers } from '../stage/personMarkers.ts';
import type { WhoTalks } from '../turns/whoTalks.ts';
import { type InterviewFacts, interviewCards, scanShownOf } from './interviewCards.ts';
import { masterChips, masterPlaceholder } from './masterChips.ts';
import { clickBoxAt, facesAt, hitFace } from './masterFaces.ts';
import { masterTracks } from './masterTracks.ts';

/**
 * Three samples are the fewest with which a scanned face can match a framed one.
 */
const samples = (x: number) => [1, 2, 3].map((t) => ({ t, x, y: 0.4, h: 0.2 }));
/**
 * The crop is 0.3 wide and centred on the face: x 0.2 gives 0.05 to 0.35.
 */
const framed = (track: number, x: number, start: number, end: number): LayoutSegment => ({
  ...{ start, end, layout: 'single' },
  regions: [{ track, slot: 0, w: 0.3, h: 1, keyframes: [{ t: start, x: x - 0.15, y: 0 }], face: samples(x) }],
});
const scanned = (track: number, x: number): FaceTrack => ({ track, spans: [[0, 20]], samples: samples(x) });

// Track 0 is scanned as 100000; 100001 is somebody whom only the scan saw, and track 1 only the framing.
const doc: LayoutDoc = {
  ...{ version: 2, sourceWidth: 1920, sourceHeight: 1080 },
  segments: [framed(0, 0.2, 0, 10), framed(1, 0.8, 10, 700)],
};
/**
 * 100000 lies exactly on track 0 at seconds 1 to 3, so they match. 100001 at 0.5 doesn't touch
 * that face and stays unmatched.
 */
const scan: FaceScan = {
  ...{ version: 1, width: 1920, height: 1080, sampleFps: 8 },
  tracks: [scanned(100000, 0.2), scanned(100001, 0.5)],
};
const added = [{ track: 1000, clicks: [{ t: 30, x: 0.9, y: 0.5, w: 0.05, h: 0.1 }] }];
const unfollowed = () => null;

/**
 * With no timeline the scan is matched against the framing itself; the patch comes last and
 * overrides any fact.
 */
function interview(mode: WhoTalks, patch: Partial<InterviewFacts> = {}, faces = {}) {
  const speakers = { map: {}, forced: [], faces, added };
  const facts: InterviewFacts = {
    scan,
    timeline: null,
    doc,
    draft: doc,
    speakers,
    durationSec: 700,
    ...patch,
  };
  const given = [facts.scan, facts.doc, facts.draft, added, unfollowed] as const;
  const shown = scanShownOf(facts, mode);
  return {
    faces: (t: number) => facesAt(...given, t, shown),
    tracks: masterTracks(...given, shown),
    cards: interviewCards(facts, mode, [], [], new Set()),
  };
}

describe('the master shot', () => {
  // At 15 the framing has left track 0, which ends at 10, but its scanned span runs to 20. At 31
  // framed track 1 is absent by hand, as the scan still rules there; at 650 it is back.
  it.each([
    ['by hand, the scan rules, under the framing’s numbers', interview('manual'), 15, [0, 100001]],
    ['by hand, beyond the scan the framing does', interview('manual'), 650, [1]],
    ['by voice, an unmatched scanned face is left out', interview('auto'), 15, [1, 0]],
    ['by voice, unless it is named', interview('auto', {}, { 100001: 'p' }), 5, [0, 100001]],
    [
      'without a framing, every scanned face',
      interview('auto', { doc: null, draft: null }),
      5,
      [100000, 100001],
    ],
    ['an added person a second after their click', interview('manual'), 31, [1000]],
    ['and no later', interview('manual'), 31.01, []],
  ])('boxes faces: %s', (_, { faces }, t, tracks) =>
    expect(faces(t).map(({ track }) => track)).toEqual(tracks),
  );

  // Track 0 lasts to 20 by the scan and to 10 by the framing, which shows who decided.
  it('lists a matched face once, with the spans of whoever decides, and cards the same people by hand', () => {
    const [manual, auto] = [interview('manual'), interview('auto')];
    expect([manual.tracks[0], auto.tracks[0]]).toEqual([
      { track: 0, spans: [[0, 20]] },
      { track: 0, spans: [[0, 10]] },
    ]);
    expect(manual.tracks.map(({ track }) => track)).toEqual([0, 100001, 1000, 1]);
    expect(masterChips(manual.tracks, manual.cards, {}, []).map(({ label }) => label)).toEqual(
      manual.cards.map(({ label }) => label),
    );
  });

  // 100001 has no card by voice. A taken 'Person 4' moves the name on to 5, while nth stays 3.
  it('numbers a face without a card after the cards, and around a name that is taken', () => {
    const { cards, tracks } = interview('auto');
    const offer = (names: string[]) =>
      masterPlaceholder(
        cards,
        tracks,
        {},
        names.map((name) => ({ id: name, name, color: 0 })),
        100001,
      );
    expect([offer([]), offer(['Person 4'])]).toEqual([
      { name: 'Person 4', nth: 3 },
      { name: 'Person 5', nth: 3 },
    ]);
  });

  // The boxes span 0.3 to 0.7 and 0.45 to 0.55, so 0.5 is in both and 0.65 in the larger alone.
  // The click's x is held to 1, and its width is 0.2 × 1080 / 1920 = 0.1125.
  it('hits the smaller of two nested boxes, and sizes a click by the scan while there is no framing', () => {
    const boxes = [0.4, 0.1].map((side, track) => ({ track, x: 0.5, y: 0.5, w: side, h: side }));
    expect([0.5, 0.65, 0.9].map((x) => hitFace(boxes, x, 0.5)?.track)).toEqual([1, 0, undefined]);
    expect(clickBoxAt(null, scan, 1.2, 0.5, 3)).toEqual({ t: 3, x: 1, y: 0.5, w: 0.1125, h: 0.2 });
  });
});

describe('people on the stage', () => {
  it('marks the others at the edge of the crop, one clear of the next', () => {
    // At 30 the crop is on track 0. Track 1 is framed from 40, and the added person, clicked at
    // 30, in no segment, hence null.
    const long = { ...doc, segments: [framed(0, 0.2, 0, 40), framed(1, 0.8, 40, 50)] };
    const markers = spreadMarkers(personMarkers(long, added, unfollowed, 30));
    expect(markers).toMatchObject([
      { track: 1, x: 1, offscreen: true, framedSec: 40 },
      { track: 1000, x: 1, offscreen: true, framedSec: null },
    ]);
    // Both markers sit at x 1, so height alone keeps them apart.
    expect(markers[1]!.y - markers[0]!.y).toBeGreaterThan(0.05);
    expect(personMarkers(long, added, unfollowed, 5)).toHaveLength(1);
  });

  // A face 0.2 high is 216 pixels, and 1.8 times that is 389. The large face would need 1750, so
  // the square stops at the video's 1080 and sx at 1920 - 1080 = 840. Without a face the region's
  // own x and width give 96 and 576.
  it.each([
    ['around the face', samples(0.5), { sx: 766, sy: 238, sw: 389 }],
    [
      'inside the video, however large the face',
      [{ t: 0, x: 1, y: 1, h: 0.9 }],
      { sx: 840, sy: 0, sw: 1080 },
    ],
    ['at the top of the box without a face', [], { sx: 96, sy: 58, sw: 576 }],
  ])('takes a thumbnail %s', (_, face, crop) =>
    expect(thumbCrop({ ...doc.segments[0]!.regions[0]!, face }, 0, 1920, 1080)).toMatchObject(crop),
  );
});
