/*
 * Checks the three steps that give a voice a name, using plain numbers: minting new people,
 * matching a voice to the face shown while it speaks, and the bridge that combines both with the
 * engine's ties. The helpers below build the smallest words and people that the functions accept.
 * Outcomes are compared by person id, which equals the name here except for minted people.
 */
import { expect, test } from 'vitest';
import type { LayoutDoc } from '../../../../shared/records/framing.ts';
import type { SpeakerEdits, StreetPerson } from '../../../../shared/records/streetProject.ts';
import { EMPTY_SPEAKER_EDITS } from '../../../../shared/street/emptySpeakerEdits.ts';
import { trackedRegion } from '../framing/addedPeople.ts';
import { applyBridge, applyBridgePatch, type BridgeOptions } from './applyBridge.ts';
import { mintSpeakers } from './mintSpeakers.ts';
import { labelFaceOverlap } from './voiceSeconds.ts';

const says = (speaker: number, start: number, end: number) => ({ speaker, start, end });
const person = (name: string, color = 0): StreetPerson => ({ id: name, name, color });

test('a voice that speaks for two seconds becomes a person, named as its face is shown or else anew', () => {
  const words = [says(0, 0, 2), says(1, 2, 3.9), says(2, 4, 9), says(3, 9, 15)];
  const offer = { name: 'Person 2', color: 2 };
  const roster = [person('Ann'), person('Person 4', 1)];
  const shown = [offer, { name: 'Person 5', color: 3 }];
  const { people, map } = mintSpeakers(
    words,
    {},
    roster,
    ['3'],
    (label) => (label === 2 ? offer : undefined),
    shown,
  );
  // The first voice gets no offer. Colours are tried from index 2, past a roster of two, but 2
  // belongs to the offer and 3 is on a shown face, so 4 is left. Person 5 is shown too, which
  // leads to Person 6.
  expect(people).toMatchObject([{ name: 'Person 6', color: 4 }, offer]);
  // Voice 1 speaks for only 1.9 s and voice 3 is cleared, so neither has a key.
  expect(map).toEqual({ 0: people[0]!.id, 2: people[1]!.id });
});

// Her share decides: 3 of 5 s is enough, 2.5 of 4.5 s is not. With 1.9 of 1.9 s the share is
// whole, but the time is too short.
test.each([
  [2.5, 2, undefined],
  [3, 2, 'Ann'],
  [1.9, 0, undefined],
])("%f s on Ann's face against %f s on another: %s", (hers, other, expected) => {
  const frame: LayoutDoc = { version: 2, sourceWidth: 1920, sourceHeight: 1080, segments: [] };
  const shot = (start: number, end: number, track: number) => {
    const regions = [trackedRegion(frame, track, null, { x: 0.5, y: 0.4, h: 0.2 }, start, end)];
    return { start, end, layout: 'single' as const, regions };
  };
  // The second shot runs on to 10 s, but only the part in which the voice speaks counts.
  const draft = { ...frame, segments: [shot(0, hers, 3), shot(hers, 10, 5)] };
  expect(labelFaceOverlap([says(0, 0, hers + other)], draft, { 3: 'Ann' }).get(0)).toBe(expected);
});

test.each<[string, Partial<SpeakerEdits>, BridgeOptions, string | undefined, number]>([
  ['a voice without a name takes hers', {}, {}, 'Ann', 3],
  ['a placeholder is merged into her', { map: { 0: 'Person 2' } }, {}, 'Ann', 2],
  [
    'not one of another interview',
    { map: { 0: 'Person 2' } },
    { usedElsewhere: new Set(['Person 2']) },
    'Person 2',
    3,
  ],
  ['nor one with a face', { map: { 0: 'Person 2' }, faces: { 3: 'Ann', 5: 'Person 2' } }, {}, 'Person 2', 3],
  ['a name that the user gave stays', { map: { 0: 'Bob' } }, {}, 'Bob', 3],
  ['a name that the user took away stays away', { cleared: ['0'] }, {}, undefined, 3],
])("the engine ties a voice to Ann's face: %s", (_, edits, options, voice, count) => {
  const roster = [person('Ann'), person('Person 2'), person('Bob')];
  const given = { ...EMPTY_SPEAKER_EDITS, faces: { 3: 'Ann' }, ...edits };
  const { speakers, people, patch } = applyBridge(
    given,
    roster,
    [says(0, 0, 9)],
    { 0: { track: 3 } },
    null,
    options,
  );
  expect([speakers.map[0], people.length]).toEqual([voice, count]);
  // Replaying the patch on its own result must answer the same objects, because `changed` compares
  // references.
  expect(applyBridgePatch(patch, speakers, people).changed).toBe(false);
});
