import { expect, test } from 'vitest';
import { groupPhrases } from '../../../shared/caption/phrases.ts';
import type { RenderJob, StreetJob } from '../../../shared/records/renderJob.ts';
import { roundMs } from '../../../shared/records/time.ts';
import { clipCutList, type Stretch, streetCutList } from './cutList.ts';
import { frameCount, frameRuns } from './frameRuns.ts';

const word = (text: string, start: number, end: number) => ({ text, start, end });
const words = [word('Hello', 1, 1.4), word('um', 1.5, 1.8), word('there', 1.9, 2.3), word('friend', 5, 5.5)];

const cut = (fields: Partial<RenderJob>) => {
  const job = { tighten: 'off', cutSpans: null, trim: null, ...fields } as RenderJob;
  const { stretches, words: said } = clipCutList(job, words, { start: 10, end: 18 });
  return {
    plays: stretches.map(({ start, end, at }) => [start, end, roundMs(at)]),
    says: said.map(({ text, start }) => `${text} ${start}`),
  };
};

test('a clip plays its window less what is cut, and its words move along', () => {
  expect(cut({})).toEqual({
    plays: [[10, 18, 0]],
    says: ['Hello 1', 'um 1.5', 'there 1.9', 'friend 5'],
  });
  expect(
    cut({
      cutSpans: [
        { start: 0, end: 0.5 },
        { start: 1.45, end: 1.85 },
      ],
    }),
  ).toEqual({
    plays: [
      [10.5, 11.45, 0],
      [11.85, 18, 0.95],
    ],
    says: ['Hello 0.5', 'there 1', 'friend 4.1'],
  });
});

test('Tighten takes dead air and fillers out', () => {
  expect(cut({ tighten: 'tight' })).toEqual({
    plays: [
      [10.88, 12.42, 0],
      [14.88, 15.62, 1.54],
    ],
    says: ['Hello 0.12', 'there 1.02', 'friend 1.66'],
  });
});

test.each([
  [undefined],
  [
    [
      { start: 3, end: 8 },
      { start: 0, end: 8 },
    ],
  ],
])(
  'captions break where they do on the stage, though Tighten takes their pauses out (pieces: %j)',
  (pieces) => {
    const sentence = (text: string, from: number) =>
      text.split(' ').map((said, at) => word(said, from + at * 0.3, from + at * 0.3 + 0.3));
    const talk = [
      ...sentence('Why do teams win', 1),
      ...sentence('We hired forty people', 3.2),
      ...sentence('Nobody knew why', 5.5),
    ];
    const lines = (tighten: string) =>
      groupPhrases(clipCutList({ tighten, pieces } as RenderJob, talk, { start: 0, end: 8 }).words).map(
        ({ text }) => text,
      );
    expect(lines('tight').slice(-3)).toEqual([
      'Why do teams win',
      'We hired forty people',
      'Nobody knew why',
    ]);
    expect(lines('tight')).toEqual(lines('off'));
  },
);

test('an interview reads on in whole sentences, though its cut has no pauses and is in another order', () => {
  const segments = [
    { source: 0, start: 5, end: 6 },
    { source: 0, start: 8, end: 9 },
    { source: 0, start: 1, end: 2 },
  ];
  const words = 'We were late | Nobody knew why | So what'
    .split(' | ')
    .flatMap((sentence, second) =>
      sentence.split(' ').map((text, at) => word(text, second + at * 0.3, second + at * 0.3 + 0.3)),
    );
  const cut = streetCutList({ segments, words } as unknown as StreetJob);
  expect(groupPhrases(cut.words).map(({ text }) => text)).toEqual([
    'We were late',
    'Nobody knew why',
    'So what',
  ]);
});

test('pieces play in their own order, with the cuts inside them', () => {
  const pieces = [
    { start: 4, end: 6 },
    { start: 0, end: 2 },
  ];
  expect(cut({ pieces, cutSpans: [{ start: 1.45, end: 1.85 }] })).toEqual({
    plays: [
      [14, 16, 0],
      [10, 11.45, 2],
      [11.85, 12, 3.45],
    ],
    says: ['friend 1', 'Hello 3'],
  });
});

test('the picture never runs away from the sound, however many cuts fall between frames', () => {
  const stretches: Stretch[] = [];
  let at = 0;
  for (let i = 0; i < 400; i++) {
    const [start, length] = [i * 1.0137, 0.317 + (i % 7) * 0.0531];
    stretches.push({ source: 0, start, end: start + length, at });
    at += length;
  }
  const rate = { num: 30000, den: 1001 };
  const fps = rate.num / rate.den;
  const runs = frameRuns(stretches, rate);
  const ends = runs.map((run) => run.at + run.count);
  expect(runs.map((run) => run.at)).toEqual([0, ...ends.slice(0, -1)]);
  expect(ends.at(-1)).toBe(frameCount(stretches, rate));
  for (const [i, run] of runs.entries()) {
    const { start, at: heardAt } = stretches[i]!;
    const pictureAhead = run.from / fps - (start + run.at / fps - heardAt);
    expect(Math.abs(pictureAhead * fps)).toBeLessThanOrEqual(0.5 + 1e-5);
  }
});
