import { clamp } from '../../shared/general/clamp.ts';
import type { Scene } from './scene.ts';
import type { Voice } from './speechSteps.ts';
import { stepsIn } from './steps.ts';

export interface Binding {
  /** The likeliest first. Further ones are never on screen with it: the same person, not recognised in another shot. */
  people: number[];
  /** How far the voice's label can be believed against the mouths, 0 to 1. */
  trust: number;
  /** For how many steps it is heard. */
  steps: number;
}

interface Tally {
  steps: number;
  share: number;
}

interface Pairing {
  voice: Voice;
  person: number;
  /** The person's mean share of the mouth movement while the voice is heard. */
  level: number;
  /** How much more that is than while other voices are. */
  rise: number;
  score: number;
}

const LEAST_STEPS = stepsIn(0.5);
/** A mouth with this much more of the movement than another is the one that talks. */
const CLEARLY_MORE = 0.45;

function forEachVoicedStep(
  scenes: readonly Scene[],
  visit: (voice: Voice, scene: Scene, step: number) => void,
): void {
  for (const scene of scenes)
    scene.heard.forEach(({ kind, voices }, step) => {
      if (kind === 'speech' && voices.length === 1) visit(voices[0]!, scene, step);
    });
}

function pairingsOf(scenes: readonly Scene[]): Pairing[] {
  const tallies = new Map<number, Map<Voice, Tally>>();
  forEachVoicedStep(scenes, (voice, { actors }, step) => {
    for (const { sighting, visible, share } of actors) {
      if (!visible[step]) continue;
      const own = tallies.get(sighting.person) ?? new Map<Voice, Tally>();
      const tally = own.get(voice) ?? { steps: 0, share: 0 };
      tallies.set(
        sighting.person,
        own.set(voice, { steps: tally.steps + 1, share: tally.share + share[step]! }),
      );
    }
  });
  return [...tallies].flatMap(([person, own]) =>
    [...own]
      .filter(([, { steps }]) => steps >= LEAST_STEPS)
      .map(([voice, { steps, share }]) => {
        const others = [...own].filter(([other]) => other !== voice && other.part === voice.part);
        const sum = (key: keyof Tally): number => others.reduce((all, [, tally]) => all + tally[key], 0);
        const level = share / steps;
        const rise = sum('steps') >= LEAST_STEPS ? level - sum('share') / sum('steps') : level / 2;
        return { voice, person, level, rise, score: ((rise + level / 3) * steps) / (steps + stepsIn(1)) };
      }),
  );
}

/** Who is on screen with whom. */
function companions(scenes: readonly Scene[]): (a: number, b: number) => boolean {
  const pairs = new Set<string>();
  for (const { actors } of scenes)
    for (const a of actors) for (const b of actors) pairs.add(`${a.sighting.person} ${b.sighting.person}`);
  return (a, b) => pairs.has(`${a} ${b}`);
}

/** Which face each labelled voice belongs to. A voice from behind the camera gets none. */
export function bindVoices(scenes: readonly Scene[]): Map<Voice, Binding> {
  const pairings = pairingsOf(scenes).sort((a, b) => b.score - a.score);
  const areTogether = companions(scenes);
  const bound: Pairing[] = [];
  const ownerOf = ({ person, voice }: Pairing) =>
    bound.find((one) => one.person === person && one.voice.part === voice.part);
  const hasFace = ({ person, voice }: Pairing) =>
    bound.some((one) => one.voice === voice && areTogether(one.person, person));
  const isLively = ({ voice, level, rise }: Pairing): boolean =>
    rise > 0.1 || pairings.every((other) => other.voice !== voice || level + 0.05 >= other.level * 0.4);

  // First one voice for each face. Then the rest: a transcript often has several labels for one person.
  for (const pairing of pairings)
    if (!ownerOf(pairing) && !hasFace(pairing) && isLively(pairing)) bound.push(pairing);
  for (const pairing of pairings)
    if (!hasFace(pairing) && isLively(pairing) && pairing.level >= (ownerOf(pairing)?.level ?? 0) * 0.7)
      bound.push(pairing);

  const bindings = new Map<Voice, Binding>();
  for (const { voice, person } of bound)
    bindings.set(voice, { people: [...(bindings.get(voice)?.people ?? []), person], trust: 1, steps: 0 });

  // A label that covers two people, or is often wrong, shows in other mouths clearly moving instead.
  const contradicted = new Map<Voice, number>();
  forEachVoicedStep(scenes, (voice, { actors }, step) => {
    const binding = bindings.get(voice);
    const own = actors.find(
      ({ sighting, visible }) => visible[step] && binding?.people.includes(sighting.person),
    );
    if (!binding || !own) return;
    binding.steps += 1;
    if (actors.some(({ share }) => share[step]! - own.share[step]! > CLEARLY_MORE))
      contradicted.set(voice, (contradicted.get(voice) ?? 0) + 1);
  });
  for (const [voice, binding] of bindings)
    binding.trust = clamp(1.05 - (3 * (contradicted.get(voice) ?? 0)) / Math.max(1, binding.steps), 0.2, 1);
  return bindings;
}
