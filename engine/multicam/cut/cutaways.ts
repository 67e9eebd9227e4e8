// Shots laid into a long one: the wide as a breather, and a listener's reaction.
import type { Shot } from '../../../shared/records/multicam.ts';
import { roundMs, type Span } from '../../../shared/records/time.ts';
import type { TranscriptWord } from '../../../shared/records/words.ts';
import { startingIn } from '../speakers/turns.ts';
import type { Rules } from './chooseShots.ts';
import { LEAD_SEC } from './pacing.ts';

const BREATHER_SEC = 3;
const REACTION_SEC = 1.5;
/** Reactions hide the talker, so they get at most this share of the episode. */
const MOST_REACTION_SHARE = 0.05;

/** A listener does something worth seeing at this master second. */
export interface Reaction {
  at: number;
  camera: number;
  strength: number;
}

/**
 * Both rests of the split shot must still last the shortest time. The length of the inner shot
 * isn't looked at: the callers make it long enough with `Math.max`.
 */
const fits = (
  shot: Shot,
  { start, end, camera }: Omit<Shot, 'reason'>,
  { shortestShotSec, hasPicture }: Rules,
): boolean =>
  camera !== shot.camera &&
  start - shot.start >= shortestShotSec &&
  shot.end - end >= shortestShotSec &&
  hasPicture(camera, start, end);

/**
 * The rests keep the camera and reason of the shot, so they can be split again, and the three tile
 * it without a gap.
 */
const around = (shot: Shot, inner: Shot): [Shot, Shot, Shot] => [
  { ...shot, end: inner.start },
  inner,
  { ...shot, start: inner.end },
];

const lasting = (start: number, sec: number): Span => ({
  start: roundMs(start),
  end: roundMs(roundMs(start) + sec),
});

export function withReactions(
  shots: readonly Shot[],
  reactions: readonly Reaction[],
  betweenSec: number,
  rules: Rules,
): Shot[] {
  const sec = Math.max(REACTION_SEC, rules.shortestShotSec);
  // Of 600 seconds, 0.05 makes 30, room for 20 reactions of 1.5 seconds. One is allowed however
  // short the master is.
  const most = Math.max(1, Math.floor((MOST_REACTION_SHARE * rules.endSec) / sec));
  const cut = [...shots];
  const taken: number[] = [];
  for (const { at, camera } of reactions.toSorted((a, b) => b.strength - a.strength)) {
    if (taken.length >= most) break;
    if (taken.some((other) => Math.abs(other - at) < betweenSec)) continue;
    // The shots are in order, so the first that ends after `at` holds it. Past the last one there
    // is none, and the test for 'auto' skips the reaction.
    const index = cut.findIndex(({ end }) => end > at);
    const shot = cut[index];
    const reaction = { ...lasting(at - LEAD_SEC, sec), camera, reason: 'reaction' };
    if (shot?.reason !== 'auto' || !fits(shot, reaction, rules)) continue;
    cut.splice(index, 1, ...around(shot, reaction));
    // Only reactions that were laid in keep others at a distance; one that didn't fit blocks
    // nobody.
    taken.push(at);
  }
  return cut;
}

/** Breaks up every close-up that runs longer than `longestSec`, where the talker draws breath. */
export function withBreathers(
  shots: readonly Shot[],
  words: readonly TranscriptWord[],
  longestSec: number,
  rules: Rules,
): Shot[] {
  const { wide } = rules;
  if (wide === null) return [...shots];
  const sec = Math.max(BREATHER_SEC, rules.shortestShotSec);
  const breatherIn = (shot: Shot): Shot | undefined => {
    // With 20 seconds allowed, a shot from 0 to 50 is searched from 10 on. Of the breathers that
    // start by 20, the one after the longest pause wins; if none fits there, the first later one
    // is taken.
    const said = startingIn(words, { start: shot.start + longestSec / 2, end: shot.end });
    const candidates = said
      .map(({ start }, index) => ({
        ...{ ...lasting(start - LEAD_SEC, sec), camera: wide, reason: 'breather' },
        pauseSec: start - (said[index - 1]?.end ?? start),
      }))
      .filter((breather) => fits(shot, breather, rules));
    const inTime = candidates.filter(({ start }) => start - shot.start <= longestSec);
    const chosen = inTime.sort((a, b) => b.pauseSec - a.pauseSec)[0] ?? candidates[0];
    return chosen && { start: chosen.start, end: chosen.end, camera: wide, reason: chosen.reason };
  };
  return shots.flatMap((whole) => {
    const cut = [whole];
    // Goes on with the piece after the newest breather: with 20 seconds allowed, a breather from
    // 18 to 21 in a shot from 0 to 50 leaves 29 seconds, so another follows if one fits.
    for (let rest = whole; rest.camera !== wide && rest.end - rest.start > longestSec; rest = cut.at(-1)!) {
      const breather = breatherIn(rest);
      if (!breather) break;
      cut.splice(-1, 1, ...around(rest, breather));
    }
    return cut;
  });
}
