/*
 * Checks how shots are given to faces: over a span, by who talks, by hand, and after a click or a
 * face scan. Small documents are built from shots with one seat for each track, and `told` turns a
 * result into a short text, so that the cuts and tracks can be compared at a glance. Where nothing
 * should change, the tests compare the document itself, because the functions hand back the same
 * object then. The last tests cover how scanned faces are matched and named, the cards of people,
 * and a person taken out of a split frame.
 */
import { expect, test } from 'vitest';
import { regionRectAt } from '../../../../shared/framing/rectAt.ts';
import type { LayoutDoc, LayoutSegment } from '../../../../shared/records/framing.ts';
import type { FaceScan } from '../../../../shared/records/people.ts';
import { EMPTY_SPEAKER_EDITS } from '../../../../shared/street/emptySpeakerEdits.ts';
import { restDims } from '../../framing/punchAmount.ts';
import { PUNCH_REST_TARGET as REST } from '../../framing/punchLevels.ts';
import { resolveCards } from '../people/personCards.ts';
import type { SpeakerTurn } from '../turns/speakerTurns.ts';
import { addedRegion, clickAt, detectedFaceAt, trackedRegion, upgradeAddedRegions } from './addedPeople.ts';
import { frameTrackBetween } from './frameTrackBetween.ts';
import { manualFraming } from './manualFraming.ts';
import { restoreDraftWhere, restrictToPeople } from './namedPeople.ts';
import { extraRegionFor, matchScanToDraft, namedApart, rekeyScanFaces, renameFace } from './scanMatches.ts';
import { syncTurnFraming } from './turnFraming.ts';

const FRAME: LayoutDoc = { version: 2, sourceWidth: 1920, sourceHeight: 1080, segments: [] };
/**
 * The track is the index, so track 1 sits at 0.75. Other tracks sit in the middle.
 */
const SEATS = [0.25, 0.75, 0.5];

function shot(start: number, end: number, track: number, mode?: 'manual'): LayoutSegment {
  const region = trackedRegion(FRAME, track, null, { x: SEATS[track] ?? 0.5, y: 0.4, h: 0.2 }, start, end);
  // The mode is left out unless it is given, which makes the region automatic.
  return { start, end, layout: 'single', regions: [{ ...region, ...(mode && { mode }) }] };
}
const docOf = (...segments: LayoutSegment[]): LayoutDoc => ({ ...FRAME, segments });
const turn = (start: number, end: number, person: string | null): SpeakerTurn => ({
  id: `${start}`,
  start,
  end,
  person,
  speaker: null,
  conf: 1,
  forced: true,
});
/**
 * Writes each segment as its start, end and tracks: `0-5:0 5-10:1` is track 0 up to 5, then track
 * 1.
 */
const told = ({ segments }: LayoutDoc) =>
  segments.map(({ start, end, regions }) => `${start}-${end}:${regions.map(({ track }) => track)}`).join(' ');

const DRAFT = docOf(shot(0, 5, 0), shot(5, 10, 1));
const BY_HAND = docOf(shot(0, 5, 0, 'manual'), shot(5, 10, 1));

// Null means that the same document comes back. In the case placed by hand, the cut at 2 falls in
// a shot that stays, so its halves are joined again to 0-5, and track 2 is lent from the shot at
// 10.
test.each<[string, LayoutDoc, number, number, number, boolean, string | null]>([
  ['another face in the middle of a shot', DRAFT, 1, 3, 1, false, '0-1:0 1-3:1 3-5:0 5-10:1'],
  ['a start close to a cut snaps to it', DRAFT, 5.1, 7, 0, false, '0-5:0 5-7:0 7-10:1'],
  ['the face that is shown anyway', DRAFT, 1, 3, 0, false, null],
  ['a face that nobody can lend', DRAFT, 1, 7, 2, false, null],
  [
    'what was placed by hand stays whole',
    docOf(...BY_HAND.segments, shot(10, 12, 2)),
    2,
    7,
    2,
    false,
    '0-5:0 5-7:2 7-10:1 10-12:2',
  ],
  ['unless it is to be replaced', BY_HAND, 2, 5, 1, true, '0-2:0 2-5:1 5-10:1'],
])('%s', (_, doc, start, end, track, replaceManual, expected) => {
  const framed = frameTrackBetween(doc, start, end, track, REST, { replaceManual });
  expect(framed === doc ? null : told(framed)).toBe(expected);
});

test("a turn shows the bound face, else an unbound one with the person's voice, never somebody else's", () => {
  const turns = [turn(0, 6, 'ann'), turn(6, 10, 'bob')];
  // The draft's cut at 5 stays although track 0 is now on both sides of it.
  expect(told(syncTurnFraming(DRAFT, turns, {}, REST))).toBe('0-5:0 5-6:0 6-10:1');
  // With face 1 bound to ann only the first shot changes, since the draft shows face 1 from 5 on
  // already. Bob's turn leaves that shot whole.
  expect(told(syncTurnFraming(DRAFT, turns, { 1: 'ann' }, REST))).toBe('0-5:1 5-10:1');
});

/**
 * Nothing is sampled between 3 and 6, although the span covers all ten seconds.
 */
const scanOf = (...seats: number[]): FaceScan => ({
  ...{ version: 1, width: 640, height: 360, sampleFps: 1 },
  tracks: seats.map((x, at) => ({
    track: 100_000 + at,
    spans: [[0, 10]],
    samples: [1, 2, 3, 6, 7].map((t) => ({ t, x, y: 0.4, h: 0.2 })),
  })),
});

test('by hand, a marked face is shown where the scan saw it, and the whole shot everywhere else', () => {
  const scan = scanOf(0.4);
  const turns = [turn(1, 3, 'ann'), turn(3, 4, 'nobody'), turn(6, 8, 'cy')];
  const framed = manualFraming(DRAFT, turns, { 1: 'ann', 100000: 'cy' }, 12, {
    ...{ target: REST, extraTracks: [100_000], seen: () => [{ t: 2, x: 0.6, y: 0.4, h: 0.2 }] },
    regionFor: (...asked) => extraRegionFor(DRAFT, scan, ...asked),
  });
  // Track -2 is the whole shot. It fills the turn of somebody without a face, the gaps, and the
  // time up to 12, which is past the draft's end at 10.
  expect(told(framed)).toBe('0-1:-2 1-3:1 3-6:-2 6-8:100000 8-12:-2');
  const { w, keyframes } = framed.segments[1]!.regions[0]!;
  // The crop is centred on the sighting at 0.6 and not on the draft's seat at 0.75.
  expect(keyframes[0]!.x + w / 2).toBeCloseTo(0.6);
});

test('a passer-by gives way to who talks, else to the nearest named person', () => {
  const doc = docOf(shot(0, 2, 0), shot(2, 4, 2), shot(4, 6, 2), shot(6, 8, 1));
  const tracks = new Map([
    ['ann', 0],
    ['bob', 1],
  ]);
  // Track 2 belongs to nobody named. From 2 to 4 bob talks and gets the shot; from 4 to 6 nobody
  // does, and track 1 is taken.
  expect(told(restrictToPeople(doc, { tracks, turns: [turn(2, 4, 'bob')] }, doc))).toBe(
    '0-2:0 2-4:1 4-6:1 6-8:1',
  );
  // With nobody named there is no one to give way to, so the document stays.
  expect(restrictToPeople(doc, { tracks: new Map(), turns: [] }, doc)).toBe(doc);
});

test('a click adds only a face that is new; it takes the followed path at its zoom, and can be taken out again', () => {
  // Faces are 0.2 high here, so the boxes are 0.2 * 1080 / 1920 = 0.1125 wide. At 0.26 the overlap
  // with the face at 0.25 is about 0.84, and at 0.5 there is none.
  expect([0.26, 0.5].map((x) => detectedFaceAt(DRAFT, clickAt(DRAFT, x, 0.4, 1)))).toEqual([0, null]);
  const person = { track: 1000, clicks: [clickAt(DRAFT, 0.5, 0.4, 1)] };
  const added = frameTrackBetween(
    DRAFT,
    0,
    2,
    1000,
    { amount: 2 },
    { regionFor: (_, ...span) => addedRegion(DRAFT, person, null, ...span) },
  );
  const samples = [0, 0.4, 0.8, 1.2].map((t) => ({ t, x: 0.5 + t / 10, y: 0.4, h: 0.2 }));
  const followed = upgradeAddedRegions(added, person, { samples, spans: [[0, 2]] });
  // The width from the zoom of 2 stays while the path changes. The samples at 0.4 and 0.8 come
  // less than a second after the first, so they give no keyframes.
  expect(followed.segments[0]!.regions[0]).toMatchObject({
    w: expect.closeTo(added.segments[0]!.regions[0]!.w, 3),
    face: samples,
    keyframes: [{ t: 0 }, { t: 1.2 }],
  });
  // Track 0 is back from 0 to 2, but the cut at 2 remains.
  expect(told(restoreDraftWhere(followed, DRAFT, 1000))).toBe('0-2:0 2-5:0 5-10:1');
});

test('a scanned face meets the framed one that it covers best, and shares its name unless the user says otherwise', () => {
  // The third is compared with the second framed face on two samples only.
  const matches = matchScanToDraft(scanOf(0.27, 0.25, 0.75), DRAFT);
  // The scanned face at 0.27 also overlaps the framed one at 0.25, but the exact fit wins and the
  // other gets no match.
  expect([...matches]).toEqual([[100_001, 0]]);
  const faces = rekeyScanFaces({ 100001: 'ann' }, matches);
  expect(renameFace(faces, 0, 'bob', matches)).toEqual({ 0: 'bob', 100001: 'bob' });
  // Two different names set the pair apart, so the match is dropped.
  expect(namedApart(matches, { 0: 'bob', 100001: 'ann' }).size).toBe(0);
});

// A person in the roster already has the name `Person 2`, so the unnamed faces are numbered 1 and
// 3. In the last case 1.9 seconds of talk give only a guess, and that person's own card stays off.
test.each<[Record<string, string>, SpeakerTurn[], string[]]>([
  [{}, [], ['Person 1', 'Person 3', 'off Ann', 'off Person 2']],
  [{}, [turn(0, 10, 'ann')], ['Ann', 'Person 1 ann?', 'off Person 2']],
  [{ 1: 'ann' }, [turn(0, 10, 'ann')], ['Person 1', 'Ann', 'off Person 2']],
  [{}, [turn(0, 1.9, 'two')], ['Person 1 two?', 'Person 3', 'off Person 2', 'off Ann']],
])('the cards of faces %j in turns %j', (faces, turns, expected) => {
  const roster = [
    { id: 'ann', name: 'Ann', color: 0 },
    { id: 'two', name: 'Person 2', color: 1 },
  ];
  const cards = resolveCards(DRAFT, { ...EMPTY_SPEAKER_EDITS, faces }, turns, roster, new Set(), DRAFT);
  expect(
    cards.map((card) =>
      card.kind === 'off' ? `off ${card.label}` : `${card.label}${card.unsure ? ` ${card.unsure}?` : ''}`,
    ),
  ).toEqual(expected);
  // No two cards may share a color, whether they are on or off.
  expect(new Set(cards.map(({ color }) => color)).size).toBe(cards.length);
});

test('somebody whom the engine shows only beside another can be framed alone', () => {
  // The pane has the size for a split frame, so its region can't simply be used again for a single
  // shot.
  const paneOf = (track: number) => ({
    ...shot(0, 10, track).regions[0]!,
    ...restDims(FRAME, 'split'),
    slot: track,
  });
  const together = docOf({ start: 0, end: 10, layout: 'split', regions: [paneOf(0), paneOf(1)] });
  const alone = manualFraming(together, [turn(0, 10, 'ann')], { 1: 'ann' }, 10, { target: REST });
  const { x, w } = regionRectAt(alone.segments[0]!.regions[0]!, 5);
  expect(told(alone)).toBe('0-10:1');
  // Both are checked: the crop is centred on the person's seat, and its width is that of a single
  // shot at rest.
  expect([x + w / 2, w]).toEqual([expect.closeTo(SEATS[1]!), restDims(FRAME, 'single').w]);
});
