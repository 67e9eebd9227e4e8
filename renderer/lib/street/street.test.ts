import { describe, expect, it, vi } from 'vitest';
import { title0 } from '../../../shared/looks/defaultLooks.ts';
import { DEFAULT_STREET_INTERVIEW } from '../../../shared/looks/streetOptions.ts';
import { advanceFrom } from './advanceFrom.ts';
import { revealFor, setupProblems, streetTitleFor, titleFromQuestion } from './setup.ts';
import { sameStageSnap, stageSnap } from './stageSnap.ts';
import { loadStreetOptions, persist, saveOutsideDialog } from './storedOptions.ts';

const setup = {
  ...DEFAULT_STREET_INTERVIEW,
  questionTitle: ' Best city ',
  questionText: ' Where? ',
  referenceImagePath: '/a.png',
};

describe('following a cut', () => {
  const cut = [
    { start: 10, end: 14, at: 0 },
    { start: 50, end: 52, at: 4 },
  ];
  it.each([
    [0, 9.96, { kind: 'within', at: -0.04 }],
    [0, 9.94, { kind: 'outside' }],
    [1, 13.99, { kind: 'boundary', at: 4 }],
    [5, 51.99, { kind: 'end' }],
    [5, 51, { kind: 'within', at: 5 }],
  ])('with the playhead at %d and the element at %d', (playhead, element, { kind, ...rest }) => {
    const step = advanceFrom(cut, playhead, element, 6);
    expect(step.kind).toBe(kind);
    if ('at' in rest && 'at' in step) expect(step.at).toBeCloseTo(rest.at, 9);
  });
});

it('says what a setup lacks, and what it puts on the video', () => {
  expect(setupProblems({ ...setup, questionTitle: ' ', questionText: '' })).toEqual([
    'Give the video a title.',
    'Type the question.',
  ]);
  expect(titleFromQuestion(setup, { ...title0(), enabled: false })).toEqual({
    ...title0(),
    mode: 'user',
    text: 'Where?',
  });
  expect([
    revealFor({ ...setup, referenceImagePath: null }),
    streetTitleFor({ ...setup, questionTitle: ' ' }),
  ]).toEqual([null, null]);
  expect(revealFor(setup)).toMatchObject({ png: '/a.png', holdSec: null });
  expect(revealFor({ ...setup, imageStay: false })?.holdSec).toBe(3);
  expect(streetTitleFor(setup)?.text).toBe('Best city');
});

it('compares places on the stage by their values', () => {
  const snap = stageSnap(setup);
  expect(sameStageSnap(snap, { ...snap, titlePos: { ...snap.titlePos } })).toBe(true);
  expect(sameStageSnap(snap, { ...snap, imageScale: 2 })).toBe(false);
});

it('keeps the setup, but not what the open dialog may still cancel', () => {
  const stored = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
  });
  persist(setup);
  saveOutsideDialog({ dialogOpen: true, options: DEFAULT_STREET_INTERVIEW });
  expect(loadStreetOptions()).toEqual(setup);
  for (const broken of ['{', '{}', '']) {
    stored.set('lumvex.streetInterview', broken);
    expect(loadStreetOptions()).toEqual(DEFAULT_STREET_INTERVIEW);
  }
  vi.unstubAllGlobals();
});
