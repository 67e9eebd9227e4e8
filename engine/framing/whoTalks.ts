import type { Binding } from './bindVoices.ts';
import { usualPlace } from './faceAtTime.ts';
import type { Actor, Scene } from './scene.ts';
import type { Heard, Voice } from './speechSteps.ts';
import { STEP_SEC } from './steps.ts';

// Evidence is counted in the unit of a mouth's share: 1 is a second in which only this mouth moves.
const LABEL = 0.9;
/** With nothing else to go by, the large face that stays is shown, and not the small one that passes. */
const PROMINENCE = 0.12;
const OUT_OF_SIGHT = -1;
/** What a change of talker must gain, and where the transcript's voice changes as well. */
const SWITCH = { unannounced: 0.3, announced: 0.05 };
const MOUTH_WEIGHT: Record<Heard['kind'], number> = { speech: 1, unknown: 0.8, aside: 0, pause: 0 };

export const isVoiceOf = (
  voice: Voice,
  { sighting }: Actor,
  bindings: ReadonlyMap<Voice, Binding>,
): boolean => bindings.get(voice)?.people.includes(sighting.person) ?? false;

/** The talker at each step of a scene that has actors: the path with the most evidence, found by Viterbi's algorithm. */
export function whoTalks(scene: Scene, bindings: ReadonlyMap<Voice, Binding>): Actor[] {
  const { actors, heard } = scene;
  const weights = actors.map(
    ({ sighting }) => usualPlace(sighting).h * Math.sqrt(sighting.end - sighting.start),
  );
  const heaviest = Math.max(...weights);

  const evidence = (index: number, step: number): number => {
    const actor = actors[index]!;
    if (!actor.visible[step]) return OUT_OF_SIGHT;
    const { kind, voices } = heard[step]!;
    const voice = kind === 'speech' ? voices.find((one) => isVoiceOf(one, actor, bindings)) : undefined;
    const seen = actor.share[step]! + (PROMINENCE * weights[index]!) / heaviest;
    return MOUTH_WEIGHT[kind] * seen + (voice ? LABEL * bindings.get(voice)!.trust : 0);
  };

  const totals = weights.map((weight) => (weight / heaviest) * 1e-3);
  const leader = (): number => totals.indexOf(Math.max(...totals));
  const leaders: number[] = [];
  const switched = new Uint8Array(heard.length * actors.length);
  let speaking: readonly Voice[] = [];
  heard.forEach(({ kind, voices }, step) => {
    const isNewVoice =
      kind === 'speech' &&
      (voices.length < speaking.length || voices.some((voice) => !speaking.includes(voice)));
    if (kind === 'speech') speaking = voices;
    leaders.push(leader());
    const bySwitching = totals[leaders[step]!]! - (isNewVoice ? SWITCH.announced : SWITCH.unannounced);
    totals.forEach((total, index) => {
      // A tie goes to the later switch: in a pause the picture stays on who spoke last.
      if (bySwitching >= total - 1e-9) switched[step * actors.length + index] = 1;
      totals[index] = Math.max(total, bySwitching) + evidence(index, step) * STEP_SEC;
    });
  });

  const talkers = new Array<Actor>(heard.length);
  for (let step = heard.length - 1, index = leader(); step >= 0; step--) {
    talkers[step] = actors[index]!;
    if (switched[step * actors.length + index]) index = leaders[step]!;
  }
  return talkers;
}
