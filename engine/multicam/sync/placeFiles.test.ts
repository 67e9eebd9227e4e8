/*
 * Checks how files are placed without decoding any sound. `sync` derives clocks and matches from
 * known true times, passes them through `placeFiles` and `syncedPlan`, and returns the plan with a
 * short text for each segment: path, start and what placed it.
 */
import { expect, test } from 'vitest';
import { engineCanReadPlan } from '../../../shared/multicam/engineCanReadPlan.ts';
import { placeFiles, type ShootFile } from './placeFiles.ts';
import { syncedPlan } from './syncedPlan.ts';

/** A file's name begins with its camera; "mute" in it means that its sound matches nothing. Times are true seconds. */
type Recorded = Record<string, [start: number, end: number]>;

async function sync(recorded: Recorded, hasClock = true) {
  const files = Object.entries(recorded).map(
    ([path, [start, end]]): ShootFile => ({
      ...{ path, camera: Number(path[0]), durationSec: end - start, writtenSec: 0 },
      // Each camera's clock is set to another day.
      createdSec: hasClock ? start + Number(path[0]) * 86_400 : null,
    }),
  );
  // Reversed, so that a right answer can't come from the order of the input.
  const placement = await placeFiles(files.toReversed(), async (a, b) => {
    const [[aStart, aEnd], [bStart, bEnd]] = [recorded[a.path]!, recorded[b.path]!];
    const isHeard = Math.min(aEnd, bEnd) - Math.max(aStart, bStart) >= 4 && !/mute/.test(a.path + b.path);
    // The clock of `b` at second 0 of `a`: with '0a' from 10 and '1a' from 0 it shows 10, so '1a'
    // starts at -10.
    return isHeard ? { atZero: aStart - bStart, rate: 1, confidence: 0.9 } : null;
  });
  const plan = syncedPlan(placement, () => 'signed');
  expect(engineCanReadPlan(plan)).toBe(true);
  const placed = plan.cameras.flatMap(({ segments = [] }) => segments);
  return {
    plan,
    starts: placed.map(({ path, offsetSec, placedBy }) => `${path} ${0 - offsetSec} ${placedBy}`),
  };
}

// In the second case nothing runs from 62 to 600, so 538 seconds go: '0b' moves from 602 to 64 and
// the last end from 700 to 162. In the fourth, the clocks put '1a' at -100, and closing the 40
// seconds before '1b' brings it to -60.
test.each<[string, Recorded, string[], number[], number]>([
  [
    "another camera bridges the sound camera's gap",
    { '0a': [10, 40], '0b': [70, 100], '1a': [0, 120] },
    ['0a 0 reference', '0b 60 audio', '1a -10 audio'],
    [90],
    0,
  ],
  [
    'a break in which nothing ran is taken out',
    { '0a': [0, 60], '0b': [602, 700], '1a': [1, 62], '1b': [600, 690] },
    ['0a 0 reference', '0b 64 reference', '1a 1 audio', '1b 62 audio'],
    [62, 162],
    0,
  ],
  [
    "a silent file is placed by its camera's clock",
    { '0a': [0, 100], '1a': [5, 30], '1mute': [50, 80] },
    ['0a 0 reference', '1a 5 audio', '1mute 50 metadata'],
    [100],
    1,
  ],
  [
    'a file from before the sound camera ran is not used',
    { '0a': [100, 200], '1a': [0, 50], '1b': [90, 200] },
    ['0a 0 reference', '1a -60 metadata', '1b -10 audio'],
    [100],
    1,
  ],
])('%s', async (_, recorded, expected, sessionEnds, warnings) => {
  const { plan, starts } = await sync(recorded);
  expect(starts).toEqual(expected);
  expect(plan.sessions?.map(({ end }) => end)).toEqual(sessionEnds);
  expect(plan.warnings).toHaveLength(warnings);
});

// Numeric sorting puts '0-9' before '0-10'. Their equal written times give a gap of 0, which
// `clockGap` raises to the first file's 30 seconds.
test('without a clock, files that nothing links follow each other by their numbers', async () => {
  const { starts, plan } = await sync({ '0-9': [0, 30], '0-10': [30, 50], '1mute': [3, 40] }, false);
  expect(starts).toEqual(['0-9 0 reference', '0-10 30 metadata', '1mute 0 metadata']);
  expect(plan.cameras[1]!.syncConfidence).toBeLessThan(0.35);
});
