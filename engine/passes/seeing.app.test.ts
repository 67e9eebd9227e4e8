import { execFileSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { beforeAll, describe, expect, test } from 'vitest';
import type { ReframeTimeline } from '../../shared/records/framing.ts';
import type { AddedClick, FollowRequest } from '../../shared/records/people.ts';
import { parseFaceScan } from '../../shared/street/faceScan.ts';
import { parseFollowResult } from '../../shared/street/follow.ts';
import { exportPasses } from '../../tests/drivers/passes/exportPasses.ts';
import { cropsAt, isShown, seeingPass, shareOfFrames } from '../../tests/drivers/passes/seeingPasses.ts';
import { renderJobOf } from '../../tests/drivers/records/renderJobOf.ts';
import { scratchFolder } from '../../tests/drivers/scratchFolder.ts';
import { type Film, faceOf, type Person, realPeople } from '../../tests/fixtures/realPeople.ts';
import { readPlan } from '../compose/plan/renderPlan.ts';

const left: Person = { who: 'headset', size: 0.6, x: 0.25, talks: [{ start: 0, end: 3 }] };
const right: Person = { who: 'glasses', size: 0.6, x: 0.75, talks: [{ start: 3, end: 6 }] };
const closeUp: Person = { who: 'glasses', size: 0.9, x: 0.3, talks: [{ start: 0, end: 2 }] };
const walker: Person = {
  who: 'headset',
  size: 0.5,
  x: [
    [0, 0.2],
    [3, 0.8],
  ],
  talks: [],
};
const film: Film = {
  width: 640,
  height: 360,
  shots: [
    { seconds: 6, wall: '0x405060', people: [left, right] },
    { seconds: 2, wall: '0x405060', people: [closeUp] },
    { seconds: 1, wall: '0xa09070', people: [] },
    { seconds: 3, wall: '0x405060', people: [walker] },
  ],
};

/** Who should be seen at a second of the film; nobody from 8 to 9. */
const subjectAt = (t: number) => ({
  ...faceOf(t < 3 ? left : t < 6 ? right : t < 8 ? closeUp : walker, t - 9, film),
  t,
});
const shownShare = (timeline: ReframeTimeline, from: number, to: number): number =>
  shareOfFrames(to - from, (t) => isShown(timeline, subjectAt(from + t)));

let input: string;
beforeAll(async () => {
  input = await realPeople(film);
});

test('"reframe" shows who talks, cuts with the source and follows a walk, and leaves nothing at home', async () => {
  const home = scratchFolder();
  const { result, stderr } = await seeingPass(
    'reframe',
    { input, trim: { start: 0.5, end: 99 } },
    { HOME: home },
  );
  expect(result.segments.map(({ start }) => start)).toEqual([0.5, expect.closeTo(3, 0), 6, 8, 9]);
  expect(shownShare(result, 0.5, 8)).toBeGreaterThan(0.93);
  expect(shownShare(result, 9, 12)).toBe(1);
  expect(cropsAt(result, 0.5)).toEqual(cropsAt(result, 2.4));
  expect(cropsAt(result, 8.5)).toEqual([{ x: 219, y: 0, w: 202, h: 360 }]);
  expect([readdirSync(home), stderr]).toEqual([[], '']);
});

test('of two people, the one whom the user asks for is the talker, though the listener is larger', async () => {
  const talker: Person = { who: 'glasses', size: 0.5, x: 0.75, talks: [{ start: 0, end: 6 }] };
  const listener: Person = { who: 'headset', size: 0.85, x: 0.25, talks: [] };
  const shots = [{ seconds: 6, wall: '0x405060', people: [listener, talker] }];
  const interview = { ...film, shots };
  const { result } = await seeingPass('reframe', { input: await realPeople(interview), maxPeople: 1 });
  expect(shareOfFrames(6, (t) => isShown(result, faceOf(talker, t, interview)))).toBe(1);
});

test.each([
  ['follow', 1],
  ['lock', expect.closeTo(0.3, 0)],
] as const)(
  'an export without a timeline is framed alike, in the mode "%s"',
  async (trackingMode, walkerShown) => {
    const words = [{ text: 'word', start: 0, end: 1 }];
    const cutSpans = [{ start: 1, end: 2 }];
    const job = renderJobOf({
      input,
      outputDir: scratchFolder(),
      trim: { start: 5, end: 12 },
      words,
      cutSpans,
      trackingMode,
      tighten: 'off',
    });
    const framing: ReframeTimeline = await exportPasses(job, {
      draw: async (_, folder) => Promise.reject((await readPlan(folder)).sources[0]!.framing),
    }).catch((planned) => planned);
    expect([shownShare(framing, 7, 8), shownShare(framing, 9, 12)]).toEqual([1, walkerShown]);
  },
);

test('"facescan" keeps each person across the cuts', async () => {
  const scanned = async (faceScan: object) =>
    parseFaceScan((await seeingPass('facescan', { input, faceScan })).result)!;
  const { tracks, width } = await scanned({ end: 600 });
  const byFirstPlace = tracks.toSorted((a, b) => a.samples[0]!.x - b.samples[0]!.x);
  expect([width, ...byFirstPlace.map(({ spans }) => spans)]).toEqual([
    640,
    [
      [0, 6],
      [9, 12],
    ],
    [[0, 8]],
  ]);
  expect((await scanned({ end: 2, maxPeople: 1 })).tracks.map(({ spans }) => spans)).toEqual([[[0, 2]]]);
});

describe('"follow"', () => {
  const clickAt = (t: number, x: number, y: number, h = 0.2): AddedClick => ({ t, x, y, w: (h * 9) / 16, h });
  const followed = async (path: string, click: AddedClick, known: FollowRequest['known'] = []) =>
    parseFollowResult(
      (await seeingPass('follow', { input: path, follow: { clicks: [click], from: 0, known } })).result,
    )!;
  const near = (sec: number) => expect.closeTo(sec, 0);

  test.each<[string, AddedClick, FollowRequest['known'], object]>([
    [
      'across a cut, until he is gone',
      clickAt(2, 0.77, 0.6),
      [],
      { spans: [[0, near(8)]], stopped: { back: 'start', fwd: 'lost' } },
    ],
    [
      'up to what is known',
      clickAt(3, 0.25, 0.7),
      [
        [0, 1],
        [4.5, 6],
      ],
      { spans: [[1, 4.5]], stopped: { back: 'known', fwd: 'known' } },
    ],
    [
      'a walk to the end',
      clickAt(10.5, 0.5, 0.75),
      [],
      { spans: [[near(9), 12]], stopped: { back: 'lost', fwd: 'end' } },
    ],
    ['nothing on a bare wall', clickAt(1, 0.5, 0.15), [], { snapped: null, samples: [], spans: [] }],
    ['nothing on a bare wall at the edge', clickAt(1, 0.01, 0.02), [], { snapped: null }],
  ])('follows %s', async (_, click, known, expected) => {
    expect(await followed(input, click, known)).toMatchObject(expected);
  });

  test('follows what was clicked where no face is found', async () => {
    const hidden = join(scratchFolder(), 'upside-down.mp4');
    const pixelated = 'vflip,scale=64:36,scale=640:360';
    execFileSync('ffmpeg', [
      '-v',
      'error',
      '-ss',
      '9',
      '-i',
      input,
      '-vf',
      pixelated,
      '-preset',
      'ultrafast',
      hidden,
    ]);
    const { samples, stopped } = await followed(hidden, clickAt(1.5, 0.5, 0.25, 0.3));
    expect(stopped).toEqual({ back: 'start', fwd: 'end' });
    expect(Math.max(...samples.map(({ t, x }) => Math.abs(x - faceOf(walker, t, film).x)))).toBeLessThan(
      0.04,
    );
  });
});
