import type { Span } from '../../shared/records/time.ts';
import type { TranscriptWord } from '../../shared/records/words.ts';
import type { Scan, Sighting } from '../scan/scan.ts';
import { mouthActivity } from './mouthActivity.ts';
import { type Heard, speechSteps } from './speechSteps.ts';
import { timeOfStep } from './steps.ts';

/** Somebody in a shot; the lists hold one entry for each of its steps. */
export interface Actor {
  sighting: Sighting;
  visible: boolean[];
  /** 0 is a still mouth, about 1 a talking one; null where it isn't seen. */
  activity: (number | null)[];
  /** The activity against that of the liveliest mouth at the step, 0 to 1. */
  share: number[];
}

/** One shot of the source, with what is seen and heard at each step. */
export interface Scene extends Span {
  actors: Actor[];
  heard: Heard[];
}

/** A face that comes into a shot is found up to this much later. */
const FOUND_LATE_SEC = 0.8;
/** Keeps the trembling of two still mouths from counting as talk. */
const QUIET = 0.35;
/** Somebody whose mouth is hidden may well be the one who talks, when nobody else does. */
const HIDDEN_MOUTH = 0.15;

export function scenesOf(
  scan: Scan,
  words: readonly TranscriptWord[],
  speakerParts: readonly number[],
  cast: readonly (readonly Sighting[])[],
): Scene[] {
  const activities = mouthActivity(cast.flat(), scan.shots);
  return speechSteps(words, speakerParts, scan.shots).map((heard, index) => {
    const shot = scan.shots[index]!;
    const actors = cast[index]!.map((sighting) => {
      const activity = activities.get(sighting)!;
      const visible = heard.map((_, step) => {
        const t = timeOfStep(shot, step);
        return t >= sighting.start - FOUND_LATE_SEC && t <= sighting.end;
      });
      return {
        sighting,
        visible,
        activity,
        share: activity.map((one, step) => (visible[step] ? (one ?? HIDDEN_MOUTH) : 0)),
      };
    });
    heard.forEach((_, step) => {
      const liveliest = actors.reduce((most, { share }) => Math.max(most, share[step]!), 0);
      for (const { share } of actors) share[step]! /= liveliest + QUIET;
    });
    return { ...shot, actors, heard };
  });
}
