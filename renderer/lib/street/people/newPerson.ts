/*
 * Makes roster entries for people added by hand and tells whether a value is a usable palette
 * index.
 */
import type { StreetPerson } from '../../../../shared/records/streetProject.ts';
import { SPEAKER_COLORS } from '../../framing/speakerColors.ts';
import { placeholderName, placeholderStart } from './placeholders.ts';

export const newPersonId = (): string => `p-${crypto.randomUUID()}`;

/**
 * The integer test comes first because `in` would also accept keys such as "length"; -1 and the
 * palette's length fail the second test.
 */
export const isPaletteIndex = (color: unknown): color is number =>
  Number.isInteger(color) && (color as number) in SPEAKER_COLORS;

/** Somebody made by hand: without a colour the first free one, without a name the next placeholder. */
export function newPerson(people: readonly StreetPerson[], name = '', color?: number | null): StreetPerson {
  const free = SPEAKER_COLORS.findIndex((_, index) => people.every((person) => person.color !== index));
  // Once every colour is used, the roster's size picks one: with as many people as colours the
  // result is index 0.
  const ownColor = free < 0 ? people.length % SPEAKER_COLORS.length : free;
  return {
    id: newPersonId(),
    name: name.trim() || placeholderName(placeholderStart(people)),
    color: isPaletteIndex(color) ? color : ownColor,
  };
}
