/*
 * Counts each person's turns over all interviews and words the result as a label.
 */
import type { StreetPerson } from '../../../../shared/records/streetProject.ts';
import { isUnsure, type SpeakerTurn } from '../turns/speakerTurns.ts';

export interface PersonStat {
  turns: number;
  /** Of those, how many are only guessed from a voice. */
  unsure: number;
}

/** Over every interview. */
export function personStats(
  people: readonly StreetPerson[],
  turnsByInterview: Iterable<readonly SpeakerTurn[]>,
): Map<string, PersonStat> {
  // Flattened once up front, because an iterable may allow only one pass and the array is filtered
  // for each person.
  const all = [...turnsByInterview].flat();
  return new Map(
    people.map(({ id }) => {
      // A person without turns still gets an entry, with zeros.
      const turns = all.filter(({ person }) => person === id);
      const unsure = turns.filter(isUnsure);
      return [id, { turns: turns.length, unsure: unsure.length }];
    }),
  );
}

/**
 * Three turns with one guessed read "3 turns · 1 unsure".
 */
export const personStatLabel = ({ turns, unsure }: PersonStat): string =>
  `${turns} ${turns === 1 ? 'turn' : 'turns'}${unsure > 0 ? ` · ${unsure} unsure` : ''}`;
