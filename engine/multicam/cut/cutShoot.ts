import { fileRuns, type PlacedFile, placedFiles } from '../placement.ts';
import type { ShootStyle } from '../shootJob.ts';
import type { ShootPlan } from '../shootPlan.ts';
import type { CameraLevels } from '../speakers/cameraLevels.ts';
import { camerasShowing, castPart, findWide, weighPart } from '../speakers/castCameras.ts';
import { SCORE_SEC, type Sights, sightsInStep } from '../speakers/sights.ts';
import { type Turn, turnsOf } from '../speakers/turns.ts';
import { chooseShots, type Rules } from './chooseShots.ts';
import { findCrosstalk } from './crosstalk.ts';
import { type Reaction, withBreathers, withReactions } from './cutaways.ts';
import { LONGEST_ANGLE_SEC, PACING } from './pacing.ts';
import { isBackchannel, wishesOf } from './wishes.ts';

/** One person's words belong to one turn across a pause shorter than this. */
const TURN_PAUSE_SEC = 1.5;
/** Where a camera's files meet, a few frames may be missing; the render holds the picture over them. */
const HELD_PICTURE_SEC = 0.1;
/** Well below a half, so that the wide shot beats staying on one of two people who talk in quick turns. */
const WIDE_COST = { wanted: 0.3, unwanted: 0.95 };
/** A listener's mouth that moves as much as this is laughing or astonished. */
const LIVELY_MOUTH = 0.8;

function coverageTest(plan: ShootPlan, files: readonly PlacedFile[]): Rules['hasPicture'] {
  const holes = plan.cameras.map((_, camera) =>
    fileRuns(files, [camera], plan.masterSpan, HELD_PICTURE_SEC).filter(({ file }) => !file),
  );
  return (camera, start, end) => holes[camera]!.every((hole) => hole.end <= start || hole.start >= end);
}

/** Listeners who say "wow", and those whose faces come alive while another talks. */
function findReactions(
  turns: readonly Turn[],
  closeUpsOf: (turn: Turn) => number[],
  closeUps: readonly number[],
  sights: Sights,
): Reaction[] {
  return turns.flatMap((turn): Reaction[] => {
    if (isBackchannel(turn)) {
      const isPlain = turn.words.every(({ text }) => !/^(wow|oh|really|ha)/i.test(text));
      return (isPlain ? [] : closeUpsOf(turn)).map((camera) => ({
        at: turn.start,
        camera,
        strength: 2 * LIVELY_MOUTH,
      }));
    }
    const seconds = Array.from(
      { length: Math.floor((turn.end - turn.start) / SCORE_SEC) },
      (_, i) => turn.start + i * SCORE_SEC,
    );
    return closeUps
      .filter((camera) => !closeUpsOf(turn).includes(camera))
      .flatMap((camera) =>
        seconds.map((at) => ({ at, camera, strength: sights.mouth(camera, { start: at, end: at + 1 }) })),
      )
      .filter(({ strength }) => strength >= LIVELY_MOUTH);
  });
}

/**
 * Cuts a shoot that has been heard and looked at. Reads no footage. Files that aren't in step take no part, unless the
 * user picked their camera.
 * 1. Faces, mouths and each camera's loudness tell the wide camera and each speaker's.
 * 2. The talk becomes wishes, and those the cheapest shots that keep the pace and have picture.
 * 3. Reactions and breathers are laid into the long shots.
 */
export function cutShoot(plan: ShootPlan, levels: CameraLevels, seen: Sights, style: ShootStyle): ShootPlan {
  const { words, masterSpan, cameras } = plan;
  const files = placedFiles(plan);
  const inStep = [...cameras.keys()].filter((camera) =>
    files.some((file) => file.camera === camera && file.isInStep),
  );
  const sights = sightsInStep(seen, files);
  const parts = (plan.sessions ?? [masterSpan]).map((part) => weighPart(part, words, levels, sights));
  const found = findWide(inStep, sights.faces, parts);
  const fallback = style.wideIndex ?? found.camera;
  const wide = style.wideIndex !== null || found.isWide ? fallback : null;
  const speakerParts = parts.map((part, index) =>
    castPart(
      part,
      wide,
      style.speakerPicks.filter((pick) => pick.part === index),
    ),
  );
  const closeUpsOf = ({ start, speaker }: Turn): number[] => {
    const part = speakerParts.findIndex(({ end }) => start < end);
    const cast = speakerParts[part]?.cameras[speaker] ?? null;
    return cast === null ? [] : [...new Set([cast, ...camerasShowing(parts[part]!, speaker, wide)])];
  };
  const picked = [style.wideIndex, ...style.speakerPicks.map(({ camera }) => camera)];

  const pacing = PACING[style.pace];
  const goesWide = style.wideFrequency !== 'off';
  const rules: Rules = {
    ...{ cameras: cameras.length, endSec: masterSpan.end, shortestShotSec: pacing.shortestShotSec, wide },
    wideCost: goesWide ? WIDE_COST.wanted : WIDE_COST.unwanted,
    hasPicture: coverageTest(
      plan,
      files.filter(({ camera, isInStep }) => isInStep || picked.includes(camera)),
    ),
  };
  const turns = turnsOf(words, TURN_PAUSE_SEC);
  const crosstalk = parts.flatMap((part) => findCrosstalk(part, levels));
  const talk = {
    ...{ turns, crosstalk, fallback, endSec: masterSpan.end, wide: goesWide ? wide : null },
    camerasOf: (turn: Turn): number[] => [...closeUpsOf(turn), fallback],
  };
  const plain = chooseShots(wishesOf(talk, pacing), rules);
  const closeUps = [...cameras.keys()].filter((camera) => camera !== wide);
  const reactions = style.reactions ? findReactions(turns, closeUpsOf, closeUps, sights) : [];
  const lively = withReactions(plain, reactions, pacing.betweenReactionsSec, rules);

  const { speakerPicks, ...controls } = style;
  return {
    ...plan,
    cameras: cameras.map((camera, index) => ({ ...camera, role: index === wide ? 'wide' : 'closeup' })),
    shots: withBreathers(lively, words, pacing.longestAngle * LONGEST_ANGLE_SEC[style.wideFrequency], rules),
    speakerParts,
    autoWide: found.camera,
    cut: { ...controls, ...(speakerPicks.length > 0 && { speakerPicks }) },
    ...(plan.sampled && { sampled: { ...plan.sampled, wide: fallback } }),
    stages: { ...plan.stages, arbitrate: true },
  };
}
