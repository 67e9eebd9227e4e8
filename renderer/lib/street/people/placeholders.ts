// Names and colours of faces that nobody has named yet.
import type { StreetPerson } from '../../../../shared/records/streetProject.ts';
import { SPEAKER_COLORS } from '../../framing/speakerColors.ts';

type Roster = readonly StreetPerson[];

export const placeholderName = (number: number): string => `Person ${number}`;

const numbersNamed = (roster: Roster, pattern: RegExp): number[] =>
  roster.flatMap(({ name }) => pattern.exec(name.trim())?.[1] ?? []).map(Number);

/** The number of the next person who is made without a name. */
export const placeholderStart = (roster: Roster): number =>
  Math.max(roster.length, ...numbersNamed(roster, /^Person (\d+)$/)) + 1;

/** Each track gets the value that it wants when that is free; the others then get what `otherwise` finds, in order. */
function allot(
  wanted: readonly (readonly [number, number])[],
  taken: Set<number>,
  otherwise: (wish: number) => number,
): Map<number, number> {
  const given = new Map<number, number>();
  const give = (track: number, value: number): void => {
    given.set(track, value);
    taken.add(value);
  };
  for (const [track, wish] of wanted) if (!taken.has(wish)) give(track, wish);
  for (const [track, wish] of wanted) if (!given.has(track)) give(track, otherwise(wish));
  return new Map(wanted.map(([track]) => [track, given.get(track)!]));
}

/**
 * Track → number, by the track's place, so that naming one face doesn't renumber the others. `after`: a list that these
 * tracks continue.
 */
export function placeholderNumbers(
  tracks: readonly number[],
  isNamed: (track: number) => boolean,
  roster: Roster,
  after: { count?: number; numbers?: Iterable<number> } = {},
): Map<number, number> {
  const taken = new Set([...(after.numbers ?? []), ...numbersNamed(roster, /^Person ([1-9]\d*)$/)]);
  const wanted = tracks.flatMap((track, at) =>
    isNamed(track) ? [] : [[track, (after.count ?? 0) + at + 1] as const],
  );
  return allot(wanted, taken, () => {
    let free = 1;
    while (taken.has(free)) free++;
    return free;
  });
}

/** Track → index into the palette; a colour is shared only when all are taken. */
export function placeholderColours(
  numbered: Iterable<readonly [track: number, number: number]>,
  roster: Roster,
): Map<number, number> {
  const count = SPEAKER_COLORS.length;
  const taken = new Set(roster.map(({ color }) => color % count));
  const wanted = Array.from(numbered, ([track, number]) => [track, (number - 1) % count] as const);
  return allot(
    wanted,
    taken,
    (wish) => [...SPEAKER_COLORS.keys()].find((index) => !taken.has(index)) ?? wish,
  );
}
