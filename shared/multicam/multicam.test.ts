import { expect, test } from 'vitest';
import { planOf } from '../../tests/drivers/records/savedShoot.ts';
import { engineCoverage } from './cameras.ts';
import { keyOf } from './cutStyle.ts';
import { engineCanReadPlan } from './engineCanReadPlan.ts';
import { footageSignature, signatureMatchesFootage } from './footage.ts';
import { longerThanQuotedSec, MULTICAM_LONGER_THAN_QUOTED } from './messages.ts';
import { parseMulticamAnalysis } from './parseAnalysis.ts';
import { isPermutation, NO_EXTRA, rigArg, rigKey } from './rig.ts';

const plan = planOf([['a'], ['b']]);
const [first, second] = plan.shots;
const [wide, closeUp] = plan.cameras;
const segmented = planOf([['a'], ['b', 'c']]);
const samples = plan.sampled!.cameras[0];

test.each<[string, object, object | null, boolean]>([
  ['a whole plan', {}, { sampled: true }, true],
  ['a gap of exactly 16 ms', { shots: [first, { ...second, start: 10.016 }] }, {}, true],
  ['a gap of 17 ms', { shots: [first, { ...second, start: 10.017 }] }, null, true],
  ['shots that end early', { masterSpan: { start: 0, end: 20.017 } }, null, true],
  ['a shot of an unknown camera', { shots: [first, { ...second, camera: 2 }] }, null, true],
  [
    'a shot without reason',
    { shots: [{ start: 0, end: 20, camera: 1.7 }] },
    { shots: [{ camera: 1, reason: 'auto' }] },
    false,
  ],
  ['segments that are null', { cameras: [wide, { ...closeUp, segments: null }] }, null, false],
  ['segments on one camera only', { ...segmented, cameras: [wide, segmented.cameras[1]] }, {}, false],
  ['segments without sessions', { ...segmented, sessions: undefined }, {}, false],
  ['repeated warnings', { ...segmented, warnings: ['x', '', 'y', 'x'] }, { warnings: ['x', 'y'] }, true],
  ['warnings of a one-file rig', { warnings: ['x'] }, { warnings: undefined }, true],
  ['scores beside samples', { scores: { 0: [1] } }, { sampled: undefined }, true],
  ['scores that are no numbers', { scores: { 0: ['1'] } }, {}, false],
  [
    'samples under "01"',
    { sampled: { ...plan.sampled, cameras: { 0: samples, '01': samples } } },
    { sampled: undefined },
    true,
  ],
  [
    'a cut without its wide camera',
    { cut: { pace: 'slow', wideFrequency: 'off', reactions: true } },
    { cut: undefined },
    true,
  ],
  ['one damaged speaker part', { speakerParts: [{ start: 0, end: 1 }] }, { speakerParts: undefined }, true],
])('%s', (_, change, forPage, forEngine) => {
  const analysis = parseMulticamAnalysis({ ...plan, ...change });
  const absent = { sampled: undefined, warnings: undefined, cut: undefined, speakerParts: undefined };
  if (forPage) expect(analysis && { ...absent, ...analysis }).toMatchObject(forPage);
  else expect(analysis).toBeNull();
  expect(engineCanReadPlan({ ...plan, ...change })).toBe(forEngine);
});

test.each([
  [1, true],
  [2, false],
  [1_800_000, false],
  [-3_600_000, true],
  [86_400_000, true],
  [90_000_000, false],
])('footage whose time moved by %i ms is the same: %s', (movedMs, isSame) => {
  const facts = { name: 'a.mp4', size: 5, mtimeMs: 1_700_000_000_250 };
  expect(
    signatureMatchesFootage(footageSignature(facts), { ...facts, mtimeMs: facts.mtimeMs + movedMs }),
  ).toBe(isSame);
});

test('keys tell the same rig and the same style in any order', () => {
  expect(rigKey([['x', 'y'], ['z']])).toBe(rigKey([['z'], ['y', 'x', 'x']]));
  expect([isPermutation(['a', 'b'], ['b', 'a']), isPermutation(['a', 'a'], ['a', 'b'])]).toEqual([
    true,
    false,
  ]);
  const leads = ['constructor', 'b'];
  expect(rigArg(leads, NO_EXTRA)).toBe(leads);
  expect(rigArg(leads, { b: ['c'] })).toEqual([['constructor'], ['b', 'c']]);
  const pick = (part: number, camera: number) => ({ part, speaker: 0, camera });
  expect(keyOf('fast', 'off', false, null, [pick(1, 2), pick(0, 1), pick(1, 0)])).toBe(
    keyOf('fast', 'off', false, null, [pick(0, 1), pick(1, 0)]),
  );
});

test('coverage is cut to the master and joined where files touch', () => {
  const files = [-30, 2, -8, -50].map((offsetSec) => ({ offsetSec, durationSec: 10 }));
  expect(engineCoverage(files, 35)).toEqual([
    [0, 18],
    [30, 35],
  ]);
});

test.each([
  [': 734 s', 734],
  [': many', null],
  ['', null],
])('the length in "longer than priced%s"', (rest, sec) => {
  expect(longerThanQuotedSec(`${MULTICAM_LONGER_THAN_QUOTED}${rest}`)).toBe(sec);
});
