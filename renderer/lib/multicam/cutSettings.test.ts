/*
 * Checks which fast-cut fields a job gets, when a job lists its cameras' files, and which controls
 * come back from a saved cut. The cases spread small changes over `state`, a baseline of two
 * one-file cameras.
 */
import { expect, test } from 'vitest';
import { parseMulticamAnalysis } from '../../../shared/multicam/parseAnalysis.ts';
import { planOf } from '../../../tests/drivers/records/savedShoot.ts';
import { type CutState, controlsFromCut, cutJobBase, fastCutFields } from './cutSettings.ts';

const state: CutState = {
  ...{ cameras: ['a', 'b'], extraFiles: {}, cutPace: 'normal', wideFrequency: 'normal' },
  ...{ reactions: false, slowZoom: false, wideIndex: null, speakerPicks: [] },
};
/**
 * A second file for `b` means the rig is no longer one-file, which is what lets a cut that still
 * needs previews be fast.
 */
const inTwoFiles = { extraFiles: { b: ['c'] } };

// The number list holds the cameras that play without a preview: `[0]` leaves camera 1 needing
// one.
test.each<[string, Partial<CutState>, number[], boolean, object]>([
  ['all cameras play', {}, [0, 1], true, { fastCut: true, deferPreviews: true }],
  ['the slow zoom', { slowZoom: true }, [0, 1], false, {}],
  ['a one-file camera needs a preview', {}, [0], false, {}],
  ['a camera of two files needs one, paid', inTwoFiles, [0], false, { fastCut: true, deferPreviews: true }],
  ['the same, free', inTwoFiles, [0], true, { fastCut: true }],
])('the fast cut when %s', (_, change, proxyless, free, fields) => {
  expect(fastCutFields({ ...state, ...change }, proxyless, { free })).toEqual(fields);
});

test('a job lists the files of its cameras only when one has several', () => {
  expect(cutJobBase(state)).not.toHaveProperty('cameras');
  expect(cutJobBase({ ...state, ...inTwoFiles }).cameras).toEqual([{ files: ['a'] }, { files: ['b', 'c'] }]);
});

test('a saved cut gives back only the controls that make sense for its cameras', () => {
  // Speaker 0 picks camera 3, which two cameras don't have, so that pick is dropped; speaker 1's
  // null pick is valid and stays.
  const speakerPicks = [3, null].map((camera, speaker) => ({ part: 0, speaker, camera }));
  const cut = { pace: 'wild', wideFrequency: 'off', reactions: true, wideIndex: 3, speakerPicks };
  expect(controlsFromCut(parseMulticamAnalysis({ ...planOf([['a'], ['b']]), cut })!)).toEqual({
    ...{ wideFrequency: 'off', reactions: true, wideIndex: null, speakerPicks: speakerPicks.slice(1) },
  });
});
