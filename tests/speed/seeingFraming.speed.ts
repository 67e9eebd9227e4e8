/*
 * Runs the pass "reframe" on footage where the right face is known for each moment, and prints for
 * what share of the time the crop shows it. Each scenario pairs its footage with a function from
 * time to face, and the timeline that comes back is sampled against that function. Talkers are
 * tried with good, faulty and missing transcripts, single people at rest and walking, and edited
 * footage also for its cuts. The scenarios run one after another, and if TESSARY_SEEING_EXPORTS
 * names a folder, results are also rendered there to be looked at.
 */
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { lockTimeline } from '../../shared/framing/lockTimeline.ts';
import type { FaceSample, ReframeTimeline } from '../../shared/records/framing.ts';
import type { Span } from '../../shared/records/time.ts';
import { exportPasses } from '../drivers/passes/exportPasses.ts';
import {
  cropsAt,
  isShown,
  scanOf,
  seeingPass,
  shareOfFrames,
  wordsOfTurns,
} from '../drivers/passes/seeingPasses.ts';
import { renderJobOf } from '../drivers/records/renderJobOf.ts';
import { debianFiles } from '../fixtures/debianFiles.ts';
import { type Film, faceOf, type Person, realPeople, type Shot } from '../fixtures/realPeople.ts';

const scratch = mkdtempSync(join(tmpdir(), 'seeing-'));
const percent = (share: number): string => `${(share * 100).toFixed(1)} %`;
// Making the films takes most of the time, and the scan looks at 768 px of either size.
const SIZE =
  process.env.TESSARY_SPEED_FULL === '1' ? { width: 1920, height: 1080 } : { width: 960, height: 540 };
/**
 * The same film object goes to the maker and later to faceOf, so the expected face is worked out
 * for the size that was really made.
 */
const filmOf = (...shots: Shot[]): Film => ({ ...SIZE, shots });
const reframe = async (input: string, more = {}) => (await seeingPass('reframe', { input, ...more })).result;

async function keep(name: string, input: string, reframeTimeline: ReframeTimeline): Promise<void> {
  // Without the variable nothing is rendered, and a run costs only its measurements.
  const outputDir = process.env.TESSARY_SEEING_EXPORTS;
  if (!outputDir) return;
  mkdirSync(outputDir, { recursive: true });
  const words = [{ text: 'word', start: 0, end: 1 }];
  const outputPath = join(outputDir, `${name}.mp4`);
  await exportPasses(
    renderJobOf({ input, outputDir, outputPath, reframeTimeline, words, tighten: 'off', resolution: '720p' }),
  );
}

async function twoTalkers(
  name: string,
  lengths: number[],
  size: number,
  listenerMoves = false,
): Promise<void> {
  const turns: Span[][] = [[], []];
  let seconds = 0;
  // Even places belong to the left talker and odd ones to the right. Lengths of 4, 3 and 5.5 give
  // the left one 0 to 4 and 7 to 12.5 s, and the right one 4 to 7 s.
  for (const [index, length] of lengths.entries()) {
    turns[index % 2]!.push({ start: seconds, end: seconds + length });
    seconds += length;
  }
  // With listenerMoves the right one acts as talking for the whole film, while the turns and the
  // transcript stay as they were. Moving lips then no longer tell who has the word.
  const people: Person[] = [
    { who: 'headset', size, x: 0.25, talks: turns[0]! },
    { who: 'glasses', size, x: 0.75, talks: listenerMoves ? [{ start: 0, end: seconds }] : turns[1]! },
  ];
  const film = filmOf({ seconds, wall: '0x405060', people });
  const input = await realPeople(film);
  // A turn includes its start but not its end, so at exactly 4 s the second talker is expected.
  // Whatever isn't the left one's turn counts as the right one's.
  const talkerAt = (t: number): Person =>
    people[turns[0]!.some(({ start, end }) => t >= start && t < end) ? 0 : 1]!;
  const labelled = wordsOfTurns(turns, true);
  // The same film is judged with five transcripts. The wrong labels are those of words that start
  // in the last two of every ten seconds, which is 6 of 30 s in the first film. Swapping with 1 -
  // speaker works because there are only speakers 0 and 1.
  const transcripts = {
    labels: labelled,
    'no labels': wordsOfTurns(turns, false),
    'no words': [],
    'a fifth of the labels wrong': labelled.map((word) =>
      word.start % 10 >= 8 ? { ...word, speaker: 1 - word.speaker! } : word,
    ),
    'one label for both': labelled.map((word) => ({ ...word, speaker: 0 })),
  };
  const env = { LUMVEX_RESTYLE_CACHE: scratch };
  console.log(`${name}: the talker is in the crop`);
  for (const [given, words] of Object.entries(transcripts)) {
    const { result } = await seeingPass('reframe', { input, words }, env);
    const shown = shareOfFrames(seconds, (t) => isShown(result, faceOf(talkerAt(t), t, film)));
    const split = shareOfFrames(seconds, (t) => cropsAt(result, t).length === 2);
    console.log(
      `  ${given}: ${percent(shown)} (${result.segments.length} segments for ${lengths.length} turns, split ${percent(split)})`,
    );
    // One export a film is enough, and the correct labels are the case to look at.
    if (given === 'labels') await keep(name.replaceAll(/\W+/g, '-'), input, result);
  }
}

/**
 * Compares the crops with those a thirtieth of a second later. Any changed number counts as
 * movement, and so does a jump to another segment.
 */
const isStill = (timeline: ReframeTimeline, t: number): boolean =>
  JSON.stringify(cropsAt(timeline, t)) === JSON.stringify(cropsAt(timeline, t + 1 / 30));

async function onePerson(name: string, person: Omit<Person, 'talks'>, seconds: number): Promise<void> {
  // The person talks only in the first half, so the second half shows whether someone silent stays
  // in the crop.
  const acting = { ...person, talks: [{ start: 0, end: seconds / 2 }] };
  const film = filmOf({ seconds, wall: '0x605040', people: [acting] });
  const input = await realPeople(film);
  const result = await reframe(input);
  const shown = shareOfFrames(seconds, (t) => isShown(result, faceOf(acting, t, film)));
  console.log(
    `${name}: in the crop ${percent(shown)}, crop still ${percent(shareOfFrames(seconds, (t) => isStill(result, t)))}`,
  );
  // Each run of other characters becomes one hyphen: "seated, looking about" is kept as
  // seated-looking-about.
  await keep(name.replaceAll(/\W+/g, '-'), input, result);
}

async function withCuts(
  name: string,
  input: string,
  cuts: number[],
  seconds: number,
  faceAt: (t: number) => Omit<FaceSample, 't'>,
) {
  const result = await reframe(input);
  // Used twice on the same result: for the timeline as it came and for the one that lockTimeline
  // makes of it.
  const shown = (timeline: ReframeTimeline) =>
    percent(shareOfFrames(seconds, (t) => isShown(timeline, { ...faceAt(t), t })));
  const seen = await scanOf(input);
  // A cut counts when one was found within 0.02 s, which is less than a frame at 30 a second. With
  // 9 cuts expected, 11 found and 8 hits, 3 others are reported.
  const hits = cuts.filter((cut) => seen.cuts.some((found) => Math.abs(found - cut) < 0.02)).length;
  const people = new Set(seen.sightings.map(({ person }) => person)).size;
  console.log(
    `${name}: in the crop ${shown(result)}, locked on ${shown(lockTimeline(result))}; ` +
      `${hits} of ${cuts.length} cuts on their frame, ${seen.cuts.length - hits} others; ${people} people`,
  );
  await keep(name.replaceAll(/\W+/g, '-'), input, result);
}

async function footageWithCuts(opencv: string): Promise<void> {
  const places = [0.2, 0.8, 0.5, 0.75, 0.3, 0.45, 0.82, 0.18, 0.6, 0.35];
  // Lengths, people and sizes repeat in cycles of 5, 3 and 4, so neighbouring shots differ. The
  // wall changes only between the sixth and the seventh shot; at the other cuts the background
  // keeps its colour.
  const shots = places.map((x, i): Shot => {
    const seconds = [2, 3.5, 1.2, 2.8, 0.7][i % 5]!;
    const who = i % 3 === 1 ? 'glasses' : 'headset';
    return {
      seconds,
      wall: i < 6 ? '0x405060' : '0x504838',
      people: [{ who, size: 0.45 + (i % 4) * 0.1, x, talks: [{ start: 0, end: seconds }] }],
    };
  });
  // Running sums: 2, 5.5, 6.7 and so on. The last one is the end of the film and no cut, so it is
  // left out of the cuts and passed as the length.
  const ends = shots.map((_, i) => shots.slice(0, i + 1).reduce((sum, { seconds }) => sum + seconds, 0));
  const film = filmOf(...shots);
  // The first shot that ends after t: at exactly 2 s that is already the second one.
  const shotAt = (t: number): Shot => shots[ends.findIndex((end) => end > t)]!;
  // Nobody moves within a shot, as each x is a plain number, so the face at time 0 holds for the
  // whole shot.
  await withCuts('ten shots', await realPeople(film), ends.slice(0, -1), ends.at(-1)!, (t) =>
    faceOf(shotAt(t).people[0]!, 0, film),
  );

  // Its first two frames are black.
  const cuts = [0.083, 4.129, 6.465, 8.383];
  // One face for each stretch between cuts, picked by the number of cuts already passed. At 5 s
  // two have passed, which gives the third face, at 0.64. The first two are equal, so the black
  // start expects the face that follows it.
  const faces = [0.38, 0.38, 0.64, 0.41, 0.54].map((x) => ({ x, y: 0.45, h: 0.25 }));
  await withCuts(
    'animated dialogue',
    join(opencv, 'examples/data/Megamind.avi'),
    cuts,
    11.2,
    (t) => faces[cuts.filter((cut) => cut <= t).length]!,
  );
}

try {
  const opencv = join(await debianFiles('opencv-doc'), 'usr/share/doc/opencv-doc');
  await twoTalkers('two talkers', [4, 3, 5.5, 2.5, 3, 6, 2.2, 3.8], 0.6);
  await twoTalkers('two small talkers', [3, 5, 2.5, 4, 6, 3.5], 0.17);
  await twoTalkers('a quick exchange', [4, 3, 1, 1.2, 0.9, 1.1, 4.8, 4], 0.6);
  await twoTalkers('a listener who chews', [4, 3, 5.5, 2.5, 3, 4], 0.6, true);
  await onePerson('seated, looking about', { who: 'headset', size: 0.6, x: 0.4 }, 16);
  await onePerson('seated, close', { who: 'glasses', size: 0.9, x: 0.6 }, 12);
  // Pairs of second and place across the picture. The walk from 3 to 8 s covers 0.12 of the width
  // a second, the one from 11 to 12.5 s a third, and the last one less than 0.05.
  const route: [number, number][] = [
    [0, 0.2],
    [3, 0.2],
    [8, 0.8],
    [11, 0.8],
    [12.5, 0.3],
    [14, 0.7],
    [16, 0.7],
    [26, 0.25],
  ];
  await onePerson('walking', { who: 'headset', size: 0.5, x: route }, 26);
  await footageWithCuts(opencv);
} finally {
  rmSync(scratch, { recursive: true, force: true });
}
