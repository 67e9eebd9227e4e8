// Which camera is the wide one, and which shows which speaker.
import { clamp } from '../../../shared/general/clamp.ts';
import type { SpeakerPart, SpeakerPick } from '../../../shared/records/multicam.ts';
import type { Span } from '../../../shared/records/time.ts';
import { secondsOf } from '../../../shared/records/time.ts';
import type { TranscriptWord } from '../../../shared/records/words.ts';
import type { FaceStats } from '../shootPlan.ts';
import {
  type CameraLevels,
  type Direction,
  directionOf,
  meanDirection,
  meanOfKnown,
} from './cameraLevels.ts';
import type { Sights } from './sights.ts';
import { phrasesOf, speakersOf, spokenBy, startingIn, turnsOf } from './turns.ts';

/** So much louder than the others' voices speaks fully for a camera. */
const TELLING_DB = 4;
/** A mouth that moves with the voice is the better proof: a microphone may point anywhere. */
const MOUTH_WEIGHT = 2.5;
/** Keeps the trembling of two still mouths from counting as a difference. */
const MOUTH_NOISE = 0.3;
/** What a camera must score to count as showing a speaker, and how far ahead of the next for certainty. */
const LEAST_SCORE = 0.15;
const SURE_MARGIN = 0.25;
/** A part is unsure as a whole when so much of its talk is by doubted speakers. */
const DOUBTED_SHARE = 0.5;

interface SpeakerEvidence {
  speaker: number;
  saidSec: number;
  direction: Direction;
  /** For each camera: above 0 speaks for its showing this speaker, below 0 against. */
  scores: number[];
}

export interface PartEvidence extends Span {
  speakers: SpeakerEvidence[];
}

export function weighPart(
  part: Span,
  words: readonly TranscriptWord[],
  levels: CameraLevels,
  sights: Sights,
): PartEvidence {
  const said = startingIn(words, part);
  const [phrases, turns] = [phrasesOf(said), turnsOf(said, 0.4)];
  const measured = speakersOf(phrases).map((speaker) => {
    const own = spokenBy(phrases, speaker);
    const direction = meanDirection(
      own.map((phrase) => directionOf(levels, phrase)),
      levels.length,
    );
    return {
      ...{ speaker, direction, saidSec: secondsOf(own) },
      loudness: direction.map((db) => db - meanOfKnown(direction)),
      mouths: levels.map((_, camera) =>
        meanOfKnown(spokenBy(turns, speaker).map((turn) => sights.mouth(camera, turn))),
      ),
    };
  });
  const speakers = measured.map(({ loudness, mouths, ...speaker }, index) => {
    const others = measured.toSpliced(index, 1);
    const scores = levels.map((_, camera) => {
      // Against the other speakers, since cameras differ in gain and faces in how much they move.
      const louder = loudness[camera]! - meanOfKnown(others.map((other) => other.loudness[camera]!));
      const listening = meanOfKnown(others.map((other) => other.mouths[camera]!));
      const [own, other] = [mouths[camera]!, Number.isNaN(listening) ? MOUTH_NOISE : listening];
      const livelier = (own - other) / (own + other + MOUTH_NOISE);
      return (clamp(louder / TELLING_DB, -1, 1) || 0) + (MOUTH_WEIGHT * livelier || 0);
    });
    return { ...speaker, scores };
  });
  return { start: part.start, end: part.end, speakers };
}

/**
 * Finds the wide one among these cameras. `isWide` is false in a rig of close-ups only; the camera is then merely the
 * one that is missed least.
 */
export function findWide(
  cameras: readonly number[],
  faces: readonly FaceStats[],
  parts: readonly PartEvidence[],
): { camera: number; isWide: boolean } {
  const widest = (among: readonly number[], width: (camera: number) => number) =>
    among.toSorted((a, b) => width(b) - width(a));
  const count = (camera: number): number => faces[camera]![0];
  const height = (camera: number): number => faces[camera]![1];
  const withFaces = cameras.filter((camera) => count(camera) >= 0.3);

  const [fullest] = widest(withFaces, (camera) => Math.round(count(camera)) - height(camera));
  if (fullest !== undefined && count(fullest) >= 1.4) return { camera: fullest, isWide: true };
  const [farthest, next] = widest(withFaces, (camera) => -height(camera));
  if (next !== undefined && height(farthest!) < 0.6 * height(next))
    return { camera: farthest!, isWide: true };

  // No picture tells it, so it is the camera that belongs to nobody. One without faces may be too far off to show any.
  const speakers = parts.flatMap((part) => part.speakers);
  const claim = (camera: number): number => Math.max(0, ...speakers.map(({ scores }) => scores[camera]!));
  const faceless = cameras.filter((camera) => !withFaces.includes(camera));
  const camera = widest(faceless.length > 0 ? faceless : cameras, (one) => -claim(one))[0]!;
  const isSomebodys = speakers.some(
    ({ scores }) => scores[camera]! >= Math.max(LEAST_SCORE + SURE_MARGIN, ...scores),
  );
  return { camera, isWide: !isSomebodys };
}

/** The cameras that show a speaker of a part, the surest first. */
export function camerasShowing({ speakers }: PartEvidence, speaker: number, wide: number | null): number[] {
  const scores = speakers.find((one) => one.speaker === speaker)?.scores ?? [];
  return [...scores.keys()]
    .filter((camera) => camera !== wide && scores[camera]! >= LEAST_SCORE)
    .sort((a, b) => scores[b]! - scores[a]!);
}

/** Gives each speaker of a part a camera, or null for the wide shot. The user's picks win. */
export function castPart(
  { start, end, speakers }: PartEvidence,
  wide: number | null,
  picks: readonly SpeakerPick[],
): SpeakerPart {
  const cast = speakers.map(({ speaker, saidSec, scores }) => {
    const pick = picks.find((one) => one.speaker === speaker);
    if (pick) return { speaker, saidSec, camera: pick.camera === wide ? null : pick.camera, margin: 1 };
    const [best, second] = [
      { camera: null, score: LEAST_SCORE },
      ...scores.map((score, camera) => ({ camera, score })).filter(({ camera }) => camera !== wide),
    ]
      .sort((a, b) => b.score - a.score)
      // A second close-up that surely shows the same speaker casts no doubt on the first.
      .filter(({ score }, index) => index === 0 || score < LEAST_SCORE + SURE_MARGIN);
    return { speaker, saidSec, camera: best!.camera, margin: Math.min(1, best!.score - second!.score) };
  });
  const doubted = cast.filter(({ margin }) => margin < SURE_MARGIN);
  const talkOf = (some: typeof cast): number => some.reduce((sum, { saidSec }) => sum + saidSec, 0);
  const isPicked = cast.some(({ speaker }) => picks.some((pick) => pick.speaker === speaker));
  return {
    start,
    end,
    margin: Math.round(Math.min(1, ...cast.map(({ margin }) => margin)) * 100) / 100,
    // An unsure part would hide the user's own pick behind a question mark.
    sure: isPicked || talkOf(doubted) <= DOUBTED_SHARE * talkOf(cast),
    by: isPicked ? 'user' : 'auto',
    cameras: Object.fromEntries(cast.map(({ speaker, camera }) => [speaker, camera])),
    ...(doubted.length > 0 && { doubt: doubted.map(({ speaker }) => speaker) }),
  };
}
