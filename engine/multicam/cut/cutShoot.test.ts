/*
 * Cuts invented shoots, without footage, and compares the shots with a list written as text.
 * `shoot` turns a list of turns into words, derives from them the loudness and the mouths of each
 * camera, and hands all this with a plan to `cutShoot`; a `Studio` says what the cameras see, hear
 * and record. The tables go through pace, style and cameras that drop out, later tests through
 * voices and seats, and the last one holds random talk against rules for any cut.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { parseMulticamAnalysis } from '../../../shared/multicam/parseAnalysis.ts';
import type { TranscriptWord } from '../../../shared/records/words.ts';
import { always } from '../../../tests/drivers/always.ts';
import { planOf } from '../../../tests/drivers/records/savedShoot.ts';
import type { ShootStyle } from '../shootJob.ts';
import type { FaceStats, ShootPlan } from '../shootPlan.ts';
import { LEVEL_SEC } from '../speakers/cameraLevels.ts';
import { seatSpeakers } from '../speakers/seatSpeakers.ts';
import type { Sights } from '../speakers/sights.ts';
import { cutShoot } from './cutShoot.ts';
import { PACING } from './pacing.ts';

type Said = [speaker: number, sec: number, text?: string];

const WIDE: FaceStats = [2, 0.2, 50];
const CLOSE: FaceStats = [1, 0.4, 50];
const NO_FACE: FaceStats = [0, 0, 50];
const STYLE: ShootStyle = {
  pace: 'normal',
  wideFrequency: 'normal',
  reactions: false,
  wideIndex: null,
  speakerPicks: [],
};

interface Studio {
  faces?: FaceStats[];
  /** The camera, or cameras, of each speaker, as their mouths and as the microphones tell it. */
  seen?: (number | number[])[];
  /**
   * An empty list leaves all cameras equally loud, so that loudness tells nothing; -1 does so for
   * one speaker.
   */
  heard?: (number | number[])[];
  /** When a camera runs; default: throughout. */
  recorded?: Record<number, [startSec: number, endSec: number]>;
  /** The cameras that couldn't be put in step. */
  strays?: number[];
}

const isOf = (cameras: number | number[] | undefined, camera: number): boolean =>
  [cameras].flat().includes(camera);

/** People talking one after another, three words a second; speaker -1 is a silence. */
function shoot(
  talk: readonly Said[],
  { faces = [WIDE, CLOSE, CLOSE], seen = [1, 2], heard = [1, 2], recorded = {}, strays = [] }: Studio = {},
) {
  const words: TranscriptWord[] = [];
  let end = 0;
  for (const [speaker, sec, text = 'word'] of talk) {
    // The 0.1 keeps a sum of thirds that falls just short of `sec` from adding a word: one second
    // gives words at 0, 0.33 and 0.67, a turn of 0.3 seconds a single one. A silence adds no words
    // and only moves `end` on.
    for (let at = 0; speaker >= 0 && at < sec - 0.1; at += 1 / 3)
      words.push({ text, speaker, start: end + at, end: end + at + 0.3 });
    // Each turn is followed by a pause of 0.4 seconds, so in DIALOGUE the second speaker starts at
    // 6.4.
    end = Math.round((end + sec + 0.4) * 1000) / 1000;
  }
  const levels = faces.map(() => new Float32Array(end / LEVEL_SEC + 1).fill(1));
  for (const word of words)
    for (const [camera, powers] of levels.entries())
      powers.fill(
        isOf(heard[word.speaker!], camera) ? 4000 : 1000,
        word.start / LEVEL_SEC,
        word.end / LEVEL_SEC + 2,
      );
  const sights: Sights = {
    faces,
    // The share of the words beginning in the span that were said by someone seen on this camera.
    // It is NaN for a camera that sees no speaker, and also where no word begins, as 0 / 0.
    mouth(camera, span) {
      if (!seen.flat().includes(camera)) return Number.NaN;
      const said = words.filter(({ start }) => start >= span.start && start < span.end);
      return said.filter(({ speaker }) => isOf(seen[speaker!], camera)).length / said.length;
    },
  };
  const { cameras, ...rest } = planOf(faces.map((_, index) => [`${index}`]));
  const plan: ShootPlan = {
    ...{ ...rest, words, masterSpan: { start: 0, end } },
    cameras: cameras.map((camera, index) => {
      const [startSec, endSec] = recorded[index] ?? [0, end];
      return {
        ...{ ...camera, offsetSec: -startSec, driftPpm: 0, durationSec: endSec - startSec },
        syncConfidence: strays.includes(index) ? 0 : 0.9,
      };
    }),
  };
  const cut = (style: Partial<ShootStyle> = {}) => cutShoot(plan, levels, sights, { ...STYLE, ...style });
  return {
    plan,
    levels,
    cut,
    told: (style?: Partial<ShootStyle>) =>
      cut(style)
        .shots.map(({ camera, reason }) => `${camera} ${reason}`)
        .join(', '),
  };
}

const DIALOGUE: Said[] = [
  [0, 6],
  [1, 6],
  [0, 6],
  [1, 6],
];
const PAUSED: Said[] = [
  [0, 6],
  [-1, 6],
  [1, 6],
];
/**
 * At the normal pace the turns of one second are too short for shots of their own, so the wide
 * takes all five together; at the fast pace each gets its own.
 */
const QUICK: Said[] = [
  [0, 8],
  [1, 1],
  [0, 1],
  [1, 1],
  [0, 1],
  [1, 1],
  [0, 8],
];
const ASIDE: Said[] = [
  [0, 8],
  [1, 1.6],
  [0, 8],
];
const LONG: Said[] = [
  [0, 30],
  [1, 5],
];
const WOW: Said[] = [
  [0, 8],
  [1, 0.3, 'Wow!'],
  [0, 8],
  [1, 5],
];

// The "yeah" is left out for its words, not its length: it lasts 1.3 seconds, and at the same fast
// pace the turns of one second in QUICK get shots. With a pick of null the speaker has no
// close-up, so `camerasOf` in `cutShoot` is left with the fallback, here the wide camera 0.
test.each<[string, Said[], Partial<ShootStyle>, string]>([
  [
    'a "yeah"',
    [
      [0, 6],
      [1, 1.3, 'Yeah,'],
      [0, 6],
      [1, 6],
    ],
    { pace: 'fast' },
    '1 auto, 2 auto',
  ],
  ['quick turns', QUICK, {}, '1 auto, 0 crosstalk, 1 auto'],
  [
    'quick turns at a fast pace',
    QUICK,
    { pace: 'fast' },
    '1 auto, 2 auto, 1 auto, 2 auto, 1 auto, 2 auto, 1 auto',
  ],
  ['an aside', ASIDE, {}, '1 auto, 2 auto, 1 auto'],
  ['an aside at a slow pace', ASIDE, { pace: 'slow' }, '1 auto'],
  ['a silence', PAUSED, {}, '1 auto, 0 fallback, 2 auto'],
  ['a silence without wide shots', PAUSED, { wideFrequency: 'off' }, '1 auto, 2 auto'],
  ['a long answer with few wide shots', LONG, { wideFrequency: 'rare' }, '1 auto, 2 auto'],
  ['a long answer', LONG, {}, '1 auto, 0 breather, 1 auto, 2 auto'],
  [
    'a long answer with many',
    LONG,
    { wideFrequency: 'often' },
    '1 auto, 0 breather, 1 auto, 0 breather, 1 auto, 0 breather, 1 auto, 2 auto',
  ],
  [
    'a long answer at a fast pace',
    LONG,
    { pace: 'fast' },
    '1 auto, 0 breather, 1 auto, 0 breather, 1 auto, 2 auto',
  ],
  ['a long answer at a slow pace', LONG, { pace: 'slow' }, '1 auto, 2 auto'],
  ['a "wow"', WOW, {}, '1 auto, 2 auto'],
  ['a "wow" with reactions', WOW, { reactions: true }, '1 auto, 2 reaction, 1 auto, 2 auto'],
  ['no talk', [[-1, 20]], {}, '0 fallback'],
  [
    "the user's pick",
    DIALOGUE.slice(0, 2),
    { speakerPicks: [{ part: 0, speaker: 1, camera: null }] },
    '1 auto, 0 auto',
  ],
])('the cut of %s', (_, talk, style, shots) => {
  expect(shoot(talk).told(style)).toBe(shots);
});

const PAIR = DIALOGUE.slice(0, 2);
/**
 * Camera 2 has the faces of a wide but is out of step, so it is used only once the user names it:
 * `cutShoot` lets the files of picked cameras through.
 */
const ANOTHER_TWO = { faces: [CLOSE, CLOSE, WIDE], seen: [1, 0], heard: [1, 0], strays: [2] };
// In the case of the second file, speaker 1 talks from 6.4 to 42.4. Camera 2 stops at 18 and
// camera 3 starts at 28, so in between only the wide can show them: hence 2, 0, 3.
test.each<[string, Said[], Studio, Partial<ShootStyle>, string]>([
  ['a camera out of step', PAIR, { strays: [2] }, {}, '1 auto, 0 auto'],
  [
    'one that the user picked',
    PAIR,
    { strays: [2] },
    { speakerPicks: [{ part: 0, speaker: 1, camera: 2 }] },
    '1 auto, 2 auto',
  ],
  ["a stranger's two-shot", PAUSED, ANOTHER_TWO, { reactions: true }, '1 auto, 0 auto'],
  ['one that the user made the wide', PAUSED, ANOTHER_TWO, { wideIndex: 2 }, '1 auto, 2 fallback, 0 auto'],
  [
    'a camera whose second file was dropped separately',
    [
      [0, 6],
      [1, 36],
      [0, 6],
    ],
    {
      ...{ faces: [WIDE, CLOSE, CLOSE, CLOSE], seen: [1, [2, 3]], heard: [1, [2, 3]] },
      recorded: { 2: [0, 18], 3: [28, 60] },
    },
    { wideFrequency: 'rare' },
    '1 auto, 2 auto, 0 auto, 3 auto, 1 auto',
  ],
  ['a camera that stops early', PAIR, { recorded: { 2: [0, 11.5] } }, {}, '1 auto, 2 auto, 0 auto'],
  ['a camera that starts late', PAIR, { recorded: { 1: [4, 20] } }, {}, '0 auto, 1 auto, 2 auto'],
])('the cut with %s', (_, talk, studio, style, shots) => {
  expect(shoot(talk, studio).told(style)).toBe(shots);
});

test('a cut comes a moment before the first word', () => {
  // The last word of the first turn ends at about 5.97, so a lead of less than 0.4 puts the cut
  // into the pause and clips neither speaker.
  const aheadSec = 6.4 - shoot(DIALOGUE).cut().shots[1]!.start;
  expect(aheadSec > 0.1 && aheadSec < 0.4).toBe(true);
});

// A wide of -1 means that no camera has that role. Where mouths and loudness disagree, the mouths
// win; that case says nothing of `sure`, and `toMatchObject` checks only the fields that are
// named.
test.each<[string, Studio, number, object]>([
  [
    'mouths alone',
    { faces: [CLOSE, CLOSE, WIDE], seen: [1, 0], heard: [] },
    2,
    { sure: true, cameras: { 0: 1, 1: 0 } },
  ],
  [
    'loudness alone',
    { faces: [NO_FACE, NO_FACE, NO_FACE], seen: [], heard: [2, 0] },
    1,
    { sure: true, cameras: { 0: 2, 1: 0 } },
  ],
  ['mouths against loudness', { heard: [2, 1] }, 0, { cameras: { 0: 1, 1: 2 } }],
  [
    'two close-ups of one speaker',
    { faces: [WIDE, CLOSE, CLOSE, CLOSE], seen: [1, [2, 3]], heard: [1, [2, 3]] },
    0,
    { sure: true, cameras: { 0: 1, 1: 2 } },
  ],
  [
    'a speaker without a camera',
    { faces: [WIDE, CLOSE], seen: [1], heard: [1] },
    0,
    { sure: true, cameras: { 0: 1, 1: null } },
  ],
  [
    'close-ups only',
    { faces: [CLOSE, CLOSE], seen: [1, 0], heard: [1, 0] },
    -1,
    { sure: true, cameras: { 0: 1, 1: 0 } },
  ],
  [
    'nothing to go by',
    { seen: [], heard: [] },
    0,
    { sure: false, doubt: [0, 1], cameras: { 0: null, 1: null } },
  ],
])('who is where, by %s', (_, studio, wide, part) => {
  const { cameras, speakerParts } = shoot(DIALOGUE, studio).cut();
  expect(cameras.findIndex(({ role }) => role === 'wide')).toBe(wide);
  expect(speakerParts).toMatchObject([part]);
});

// The mistaken voices swap the speaker of the last four words in every 20. A hiss of 6000 turns
// 4000 against 1000 into 10000 against 7000: the same camera stays the louder, but by a much
// smaller ratio.
test.each<[string, (word: TranscriptWord, index: number) => number, number]>([
  ['taken for one', () => 0, 0],
  ['taken for one, under hiss,', () => 0, 6000],
  ['mistaken now and then', ({ speaker }, index) => (index % 20 > 15 ? 1 - speaker! : speaker!), 0],
])('voices that were %s are told apart by their seats', (_, voiceOf, hiss) => {
  const { plan, levels } = shoot([...DIALOGUE, ...DIALOGUE]);
  const heard = plan.words.map((word, index) => ({ ...word, speaker: voiceOf(word, index) }));
  const noisy = levels.map((powers) => powers.map((power) => power + hiss));
  expect(seatSpeakers(heard, noisy, [plan.masterSpan])).toEqual(plan.words);
});

test('voices count where the one camera that tells the seats apart has stopped', () => {
  // Only camera 2 is louder for one speaker than for the other. Once it is NaN, both sound alike
  // on the remaining cameras, and the speakers must stay as the words give them.
  const { plan, levels } = shoot([...DIALOGUE, ...DIALOGUE], { heard: [-1, 2] });
  levels[2]!.fill(Number.NaN, levels[2]!.length / 2);
  expect(seatSpeakers(plan.words, levels, [plan.masterSpan])).toEqual(plan.words);
});

test('any talk gives shots that tile the master, keep the pace and have picture', () => {
  const said = fc.tuple(
    fc.integer({ min: -1, max: 1 }),
    fc.constantFrom(0.3, 0.7, 1.3, 2.1, 5.017, 27),
    fc.constantFrom('word', 'word', 'wow'),
  );
  const style = fc.record({
    pace: fc.constantFrom(...(['slow', 'normal', 'fast'] as const)),
    wideFrequency: fc.constantFrom(...(['off', 'normal', 'often'] as const)),
    reactions: fc.boolean(),
  });
  always(
    fc.property(
      fc.array(said, { maxLength: 14 }),
      style,
      fc.double({ min: 1, max: 60, noNaN: true }),
      (talk, chosen, lastSec) => {
        // The first turn is fixed, so that even an empty list gives a master of 4.4 seconds to
        // cut.
        const plan = shoot([[0, 4], ...talk], { recorded: { 2: [0, lastSec] } }).cut(chosen);
        // If the parser gives nothing back, this compares undefined with 0 and fails.
        expect(parseMulticamAnalysis(plan)?.shots[0]?.start).toBe(0);
        for (const { start, end, camera } of plan.shots) {
          expect(end - start).toBeGreaterThan(PACING[chosen.pace].shortestShotSec - 1e-6);
          // `cutShoot` passes over 0.1 seconds of missing picture, its HELD_PICTURE_SEC; the rest
          // is slack.
          if (camera === 2) expect(end).toBeLessThan(lastSec + 0.11);
        }
      },
    ),
  );
});
