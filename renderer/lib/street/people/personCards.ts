/*
 * Works out which cards an interview shows: one for each face track, then one for each person
 * listed without a face. `resolveCards` names faces from the user's bindings first and confident
 * voice matches second, and gives the remaining ones placeholder names and colours. The other
 * functions find a card by track, key it, or turn it into a switch target.
 */
import { isAddedTrack } from '../../../../shared/framing/tracks.ts';
import type { LayoutDoc } from '../../../../shared/records/framing.ts';
import type { SpeakerEdits, StreetPerson } from '../../../../shared/records/streetProject.ts';
import { inOrder } from '../../../../shared/records/time.ts';
import { paletteColor } from '../../framing/speakerColors.ts';
import { faceTracks } from '../framing/addedPeople.ts';
import { type FaceMatch, faceMatches } from '../turns/faceMatches.ts';
import type { SpeakerTurn } from '../turns/speakerTurns.ts';
import { placeholderColours, placeholderName, placeholderNumbers } from './placeholders.ts';

interface Card {
  label: string;
  color: string;
  colorIndex: number;
}

export interface FaceCard extends Card {
  kind: 'face';
  track: number;
  /** Null for a face that nobody has named. */
  personId: string | null;
  /** Whether the user said who it is, the voices did, or nobody. */
  source: 'bound' | 'match' | 'placeholder';
  /** Whom the voices half suggest for a placeholder. */
  unsure: string | null;
  added: boolean;
}

/** Somebody without a face in this interview. */
interface OffCard extends Card {
  kind: 'off';
  personId: string;
}

export type PersonCard = FaceCard | OffCard;

/** What a card asks the framing to switch to. */
export interface SwitchTarget {
  personId: string | null;
  track: number | null;
  label: string;
}

/**
 * Keyed by track for a face because its `personId` may be null; the prefix keeps the two kinds
 * apart.
 */
export const cardKey = (card: PersonCard): string =>
  card.kind === 'face' ? `face:${card.track}` : `off:${card.personId}`;

export const faceCardOf = (cards: readonly PersonCard[], track: number): FaceCard | undefined =>
  cards.find((card): card is FaceCard => card.kind === 'face' && card.track === track);

export const targetOf = (card: PersonCard): SwitchTarget => ({
  personId: card.personId,
  track: card.kind === 'face' ? card.track : null,
  label: card.label,
});

/**
 * The roster stores a palette index; the card carries both that index and the colour it resolves
 * to.
 */
const cardOf = ({ name, color }: Omit<StreetPerson, 'id'>): Card => ({
  label: name,
  color: paletteColor(color),
  colorIndex: color,
});

const faceOf = (
  track: number,
  person: Omit<StreetPerson, 'id'> & { id: string | null },
  source: FaceCard['source'],
): FaceCard => ({
  ...{ kind: 'face', track, personId: person.id, source, unsure: null },
  ...{ ...cardOf(person), added: isAddedTrack(track) },
});

/** Everybody who has a face or a turn in any interview. */
export const placedPeople = (
  interviews: readonly { speakers: SpeakerEdits }[],
  turnsByInterview: Iterable<readonly SpeakerTurn[]>,
): Set<string> =>
  new Set([
    ...interviews.flatMap(({ speakers }) => Object.values(speakers.faces)),
    ...[...turnsByInterview].flat().flatMap(({ person }) => person ?? []),
  ]);

/** The people of one interview: its faces in order, then who talks without a face, then who is in no interview yet. */
export function resolveCards(
  doc: LayoutDoc | null | undefined,
  edits: SpeakerEdits,
  turns: readonly SpeakerTurn[],
  roster: readonly StreetPerson[],
  placed: ReadonlySet<string>,
  draft: LayoutDoc | null | undefined,
  {
    matches = true,
    tracks = faceTracks(doc, draft, edits),
  }: { matches?: boolean; tracks?: readonly number[] } = {},
): PersonCard[] {
  const personBy = (id: string | null | undefined) => roster.find((person) => person.id === id);
  // The draft is preferred over the finished framing for matching voices; with `matches` off there
  // are no voices, hence no suggestions either.
  const heardIn = matches ? (draft ?? doc) : null;
  const voices = heardIn ? faceMatches(turns, heardIn) : new Map<number, FaceMatch>();
  // Unbound tracks put undefined into this set, which does no harm, as a missing suggestion is
  // undefined as well.
  const boundHere = new Set(tracks.map((track) => personBy(edits.faces[track])));
  // Somebody whom the user bound to any face here is not suggested for another.
  const suggestedFor = (track: number) => {
    const person = personBy(voices.get(track)?.person);
    return boundHere.has(person) ? undefined : person;
  };

  const named = new Map<number, FaceCard>();
  const hasFace = (id: string): boolean => [...named.values()].some(({ personId }) => personId === id);
  // Track order matters, since `hasFace` reads the map while it fills. If voices confidently match
  // tracks 1 and 2 to the same person, 1 gets the name and 2 stays a placeholder with that person
  // as `unsure`. Bindings skip this check, so one person may be bound to several tracks.
  for (const track of tracks) {
    const [bound, suggested] = [personBy(edits.faces[track]), suggestedFor(track)];
    if (bound) named.set(track, faceOf(track, bound, 'bound'));
    else if (suggested && voices.get(track)?.confident && !hasFace(suggested.id))
      named.set(track, faceOf(track, suggested, 'match'));
  }

  // For tracks 4, 7 and 9 with 7 named, 4 becomes "Person 1" and 9 "Person 3", unless the roster
  // already uses those names.
  const numbers = placeholderNumbers(tracks, (track) => named.has(track), roster);
  const colours = placeholderColours(numbers, roster);
  // Only for tracks missing from `named`: the others have no number or colour to look up.
  const placeholderOf = (track: number): FaceCard => ({
    ...faceOf(
      track,
      { id: null, name: placeholderName(numbers.get(track)!), color: colours.get(track)! },
      'placeholder',
    ),
    unsure: suggestedFor(track)?.id ?? null,
  });

  // Turns without a person, or with an id that the roster lacks, drop out here.
  const talking = inOrder(turns).flatMap(({ person }) => personBy(person) ?? []);
  // Both lists hold the roster's own objects, so the set removes somebody who is in both. Somebody
  // placed in another interview but without a face or turn in this one gets no card.
  const off = [...new Set([...talking, ...roster.filter(({ id }) => !placed.has(id))])].filter(
    ({ id }) => !hasFace(id),
  );
  return [
    ...tracks.map((track) => named.get(track) ?? placeholderOf(track)),
    ...off.map((person): OffCard => ({ kind: 'off', personId: person.id, ...cardOf(person) })),
  ];
}
