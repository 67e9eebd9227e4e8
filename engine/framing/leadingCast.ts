import type { Sighting } from '../scan/scan.ts';
import { bindVoices } from './bindVoices.ts';
import type { Scene } from './scene.ts';
import { whoTalks } from './whoTalks.ts';

/** For each scene, the sightings of so many people: those who talk most, and of the silent ones who is seen most. */
export function leadingCast(scenes: readonly Scene[], maxPeople: number): Sighting[][] {
  const talk = new Map<number, number>();
  const count = (person: number, steps: number): void =>
    void talk.set(person, (talk.get(person) ?? 0) + steps);
  const bindings = bindVoices(scenes);
  for (const scene of scenes) {
    for (const { sighting } of scene.actors) count(sighting.person, 0);
    if (scene.actors.length === 0) continue;
    whoTalks(scene, bindings).forEach(({ sighting }, step) => {
      count(sighting.person, Number(scene.heard[step]!.kind !== 'pause'));
    });
  }
  const leading = [...talk.keys()].sort((a, b) => talk.get(b)! - talk.get(a)! || a - b);
  const kept = leading.slice(0, maxPeople);
  return scenes.map(({ actors }) => {
    const all = actors.map(({ sighting }) => sighting);
    const known = all.filter(({ person }) => kept.includes(person));
    // The user says that there are no other people: a shot without any of them shows one from an unfamiliar side.
    const stranger = leading.find((one) => all.some(({ person }) => person === one));
    return known.length > 0 ? known : all.filter(({ person }) => person === stranger);
  });
}
