import type { PunchRhythm } from '../../shared/records/framing.ts';
import type { Binding } from './bindVoices.ts';
import { isSameView, type View } from './chooseViews.ts';
import { faceAtTime } from './faceAtTime.ts';
import type { Actor, Scene } from './scene.ts';
import type { Voice } from './speechSteps.ts';
import { runsOf, STEP_SEC, stepsIn, timeOfStep } from './steps.ts';
import { isVoiceOf } from './whoTalks.ts';

/** The mouth activity of a listener who laughs. */
const LAUGHS = 0.9;
/** A nod takes the face down by this much of its height, and up again, within twice this time. */
const NOD = { depth: 0.06, sec: 0.3 };

function nods({ sighting }: Actor, t: number): boolean {
  const [before, now, after] = [t, t + NOD.sec, t + 2 * NOD.sec].map((sec) => faceAtTime(sighting, sec));
  return now!.y - Math.max(before!.y, after!.y) > now!.h * NOD.depth;
}

/**
 * Gives Street's rhythm to the views of one scene after another: whoever talks is punched in on, and the frame lets go
 * when the listener reacts or, with one person on camera, on a timer. `wideOn` is the view that shows two people.
 */
export function createPunchIns(
  rhythm: PunchRhythm,
  bindings: ReadonlyMap<Voice, Binding>,
  wideOn: (talker: Actor, listener: Actor) => View,
): (scene: Scene, views: readonly View[]) => View[] {
  const shortest = Math.max(1, stepsIn(rhythm.minShotMs / 1000));
  const wideSteps = Math.max(shortest, stepsIn(rhythm.reactionMs / 1000));
  let lastReactionSec = Number.NEGATIVE_INFINITY;

  return (scene, views) => {
    const punched = views.map((view): View => (view.actors.length === 1 ? { ...view, punch: true } : view));
    const reacts = (listener: Actor, step: number): boolean => {
      const { kind, voices } = scene.heard[step]!;
      if (kind === 'aside' && voices.some((voice) => isVoiceOf(voice, listener, bindings))) return true;
      return (listener.activity[step] ?? 0) >= LAUGHS || nods(listener, timeOfStep(scene, step));
    };
    for (const { from, to, value } of runsOf(punched, isSameView)) {
      if (!value.punch) continue;
      const talker = value.actors[0]!;
      let punchedSince = from;
      // Leaves a whole shot before and after each release.
      for (let step = from + shortest; step + wideSteps + shortest <= to; step++) {
        const t = timeOfStep(scene, step);
        const others = scene.actors.filter((actor) => actor !== talker && actor.visible[step]);
        const mayReact = rhythm.reactions && t - lastReactionSec >= rhythm.reactionSpacingSec;
        const listener = mayReact ? others.find((actor) => reacts(actor, step)) : undefined;
        const breathes = others.length === 0 && (step - punchedSince) * STEP_SEC >= rhythm.restEverySec;
        if (!listener && !breathes) continue;
        if (listener) lastReactionSec = t;
        punched.fill(listener ? wideOn(talker, listener) : { actors: [talker] }, step, step + wideSteps);
        punchedSince = step + wideSteps;
        step = punchedSince + shortest - 1;
      }
    }
    return punched;
  };
}
