import { addedPersonFor } from '../../../lib/street/framing/addedPeople.ts';
import { sourceOf, street } from '../streetState.ts';
import { followOf, useFollow } from '../useFollow.ts';

function addedStillThere(sourceId: string, path: string, track: number): boolean {
  const source = sourceOf(sourceId);
  return source?.path === path && !!addedPersonFor(source.speakers.added, track);
}

/** From all the person's clicks, unless one is named. */
export function followAddedPerson(sourceId: string, track: number, onlyClick?: number): void {
  const source = sourceOf(sourceId);
  const person = addedPersonFor(source?.speakers.added, track);
  if (!source || !person) return;
  const isCurrent = () => addedStillThere(sourceId, source.path, track);
  void useFollow.getState().follow(sourceId, source.path, person, isCurrent, onlyClick);
}

export const refollowAddedPerson = (sourceId: string, track: number): void =>
  followAddedPerson(sourceId, track);

/** Everybody who was added is followed from the clicks that they have now, and nobody else is. */
export function syncAddedFollows(): void {
  for (const { id, speakers } of street().sources) {
    const { added = [] } = speakers;
    useFollow.getState().clearSource(
      id,
      added.map(({ track }) => track),
    );
    for (const { track, clicks } of added)
      if (followOf(id, track)?.clicks !== clicks.length) followAddedPerson(id, track);
  }
}
