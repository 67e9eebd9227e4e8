/*
 * Turns voices that nobody is linked to into new people, each with a name and colour that set them
 * apart. Voices are filtered first, then the offers of their faces are reserved, and only then are
 * the gaps filled with free names and colours. `names` and `colors` are shared by these steps and
 * grow as values are taken. Nothing given is changed; the caller merges the answer.
 */
import type { SpeakerEdits, StreetPerson } from '../../../../shared/records/streetProject.ts';
import { SPEAKER_COLORS } from '../../framing/speakerColors.ts';
import { isPaletteIndex, newPersonId } from '../people/newPerson.ts';
import { placeholderName, placeholderStart } from '../people/placeholders.ts';
import { reaches } from '../turns/faceMatches.ts';
import type { VoicedWord } from '../turns/speakerTurns.ts';
import { speakingSeconds } from './voiceSeconds.ts';

const MINT_MIN_SEC = 2;

/** The name and colour that an unnamed face is shown with. */
export interface FaceOffer {
  name: string;
  color?: number | undefined;
}

/** Makes a person for each voice that is nobody yet and speaks long enough; answers only what is new. */
export function mintSpeakers(
  words: readonly VoicedWord[],
  map: SpeakerEdits['map'],
  roster: readonly StreetPerson[],
  cleared: readonly string[] = [],
  offerFor: (label: number) => FaceOffer | undefined = () => undefined,
  shown: readonly FaceOffer[] = [],
): { people: StreetPerson[]; map: Record<string, string> } {
  // The labels keep the order in which the voices are first heard, which also decides who is
  // numbered first.
  const labels = [...speakingSeconds(words)].flatMap(([label, seconds]) =>
    label in map || cleared.includes(String(label)) || !reaches(seconds, MINT_MIN_SEC) ? [] : label,
  );
  const names = new Set(roster.map(({ name }) => name.trim()));
  const colors = new Set(roster.map(({ color }) => color));

  // Offers come first: a voice without one must not take what a face already shows.
  const reserved = labels.map((label): FaceOffer | undefined => {
    const { name: offered = '', color } = offerFor(label) ?? {};
    const name = offered.trim();
    // A taken name voids the whole offer, colour included. Two voices offered "Person 2" thus
    // don't both get it: the second is named anew.
    if (!name || names.has(name)) return undefined;
    names.add(name);
    // The name holds even when its colour is unknown or taken; `freeColor` then supplies one.
    if (!isPaletteIndex(color) || colors.has(color)) return { name };
    colors.add(color);
    return { name, color };
  });

  const people: StreetPerson[] = [];
  // Counts upwards past names of the roster, of reserved offers and of faces on show.
  function freeName(): string {
    const isTaken = (name: string) => names.has(name) || shown.some((face) => face.name.trim() === name);
    let number = placeholderStart([...roster, ...people]);
    while (isTaken(placeholderName(number))) number++;
    return placeholderName(number);
  }
  // Starts at the index after as many colours as there are people, and wraps round. It prefers a
  // colour that neither a person nor a shown face has, then one that only a face has; once all are
  // used, colours repeat.
  function freeColor(): number {
    const wheel = SPEAKER_COLORS.map(
      (_, step) => (roster.length + people.length + step) % SPEAKER_COLORS.length,
    );
    const unused = wheel.filter((color) => !colors.has(color));
    return unused.find((color) => shown.every((face) => face.color !== color)) ?? unused[0] ?? wheel[0]!;
  }
  for (const offer of reserved) {
    const person = { id: newPersonId(), name: offer?.name ?? freeName(), color: offer?.color ?? freeColor() };
    names.add(person.name);
    colors.add(person.color);
    people.push(person);
  }
  // `people` was filled in the order of `labels`, so the same index pairs them.
  return { people, map: Object.fromEntries(labels.map((label, index) => [label, people[index]!.id])) };
}
