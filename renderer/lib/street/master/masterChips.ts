/*
 * Gives each track of the master shot a label and a colour, and works out the name an unnamed face
 * would get. A track is resolved in order: its face card first, then the person that `faces` binds
 * to it, then a placeholder offer. Offers for tracks without a card continue the numbering of the
 * cards.
 */
import type { StreetPerson } from '../../../../shared/records/streetProject.ts';
import { paletteColor } from '../../framing/speakerColors.ts';
import type { Faces } from '../framing/turnFraming.ts';
import { faceCardOf, type PersonCard } from '../people/personCards.ts';
import { placeholderName, placeholderNumbers } from '../people/placeholders.ts';
import type { Theme } from '../people/themes.ts';
import type { MasterTrack } from './masterTracks.ts';

interface MasterChip extends Theme {
  track: number;
}

/** What a face that nobody has named would be called; `nth` is its place among those faces. */
interface PlaceholderOffer {
  name: string;
  nth: number;
}

const personOn = (track: number, faces: Faces, people: readonly StreetPerson[]) =>
  people.find(({ id }) => id === faces[track]);

/** Faces without a card are numbered after the cards, so that no two faces bear one name. */
export function masterPlaceholder(
  cards: readonly PersonCard[],
  tracks: readonly MasterTrack[],
  faces: Faces,
  people: readonly StreetPerson[],
  track: number,
): PlaceholderOffer | null {
  const isNamed = (one: number): boolean => !!personOn(one, faces, people);
  if (isNamed(track)) return null;
  const faceCards = cards.filter((card) => card.kind === 'face');
  const unnamed = faceCards.filter(({ personId }) => personId === null);
  const own = faceCardOf(cards, track);
  // A card may hold a person matched by voice although `faces` binds nobody to the track, so its
  // own `personId` decides here.
  if (own) return own.personId === null ? { name: own.label, nth: unnamed.indexOf(own) } : null;

  // Appending `track` covers one that `tracks` lacks, so the lookup in `numbers` below finds it.
  const extras = [...new Set([...tracks.map((one) => one.track), track])].filter(
    (one) => !faceCardOf(cards, one),
  );
  const cardNumbers = placeholderNumbers(
    faceCards.map((card) => card.track),
    (one) => faceCardOf(cards, one)?.personId !== null,
    people,
  );
  // With three unnamed cards numbered 1 to 3, the first extra wants 4; if the roster already has a
  // "Person 4", it gets 5.
  const numbers = placeholderNumbers(extras, isNamed, people, {
    count: faceCards.length,
    numbers: cardNumbers.values(),
  });
  return {
    name: placeholderName(numbers.get(track)!),
    nth: unnamed.length + [...numbers.keys()].indexOf(track),
  };
}

export const masterChips = (
  tracks: readonly MasterTrack[],
  cards: readonly PersonCard[],
  faces: Faces,
  people: readonly StreetPerson[],
): MasterChip[] =>
  tracks.map(({ track }) => {
    const card = faceCardOf(cards, track);
    if (card) return { track, label: card.label, color: card.color };
    const person = personOn(track, faces, people);
    if (person) return { track, label: person.name, color: paletteColor(person.color) };
    const offer = masterPlaceholder(cards, tracks, faces, people, track);
    // Neither a card nor a person was found, so there is an offer; with two people and `nth` 1 the
    // palette index is 3.
    return { track, label: offer?.name ?? 'Person', color: paletteColor(people.length + (offer?.nth ?? 0)) };
  });
