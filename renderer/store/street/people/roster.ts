/*
 * Changes who the people of the project are and which speaker edits each interview carries.
 * Changes to people and voices go through recordStep and can be undone, while picking a person is
 * a plain store write. setSpeakerEdits is the shared way to write a source's speakers; its answer
 * tells a caller such as remapSpeaker whether framing has to follow. Merging and remapping write
 * the speakers first and touch the framing afterwards.
 */
import { patched } from '../../../../shared/general/patched.ts';
import type { SpeakerEdits, StreetPerson } from '../../../../shared/records/streetProject.ts';
import { mergedPerson } from '../../../lib/street/bridge/applyBridge.ts';
import { isPaletteIndex, newPerson } from '../../../lib/street/people/newPerson.ts';
import { mergePerson, remapSpeaker as withVoiceOf } from '../../../lib/street/turns/turnEdits.ts';
import { UNDO_LABEL } from '../../../lib/undo/undoLabels.ts';
import { reseedWithStep } from '../framing/derivation.ts';
import { frameTurnsWhere } from '../framing/frameTurns.ts';
import { oneStep, recordStep } from '../recordStep.ts';
import { personExists, setStreet, sourceOf, sourcesWith, street } from '../streetState.ts';

/** Answers whether anything changed. A newcomer joins the people in the same step. */
export function setSpeakerEdits(
  sourceId: string,
  speakers: SpeakerEdits,
  label: string,
  newcomer?: StreetPerson,
): boolean {
  const sources = sourcesWith(sourceId, { speakers });
  // The test is by identity: the same array back means that nothing changed, so no step is
  // recorded and a newcomer is not added either.
  if (sources === street().sources) return false;
  recordStep(label, { sources, ...(newcomer && { people: [...street().people, newcomer] }) });
  return true;
}

export function addPerson(name?: string): string {
  const { people } = street();
  const person = newPerson(people, name);
  recordStep(UNDO_LABEL.personAdd, { people: [...people, person] });
  return person.id;
}

function editPerson(id: string, label: string, patch: Partial<StreetPerson>): void {
  const people = street().people.map((person) => (person.id === id ? patched(person, patch) : person));
  // Also by identity: an unknown id leaves each person object as it was, and then no step is made.
  if (people.some((person, index) => person !== street().people[index])) recordStep(label, { people });
}

export function renamePerson(id: string, name: string): void {
  if (name.trim()) editPerson(id, UNDO_LABEL.personRename, { name: name.trim() });
}

export function setPersonColor(id: string, color: number): void {
  if (isPaletteIndex(color)) editPerson(id, UNDO_LABEL.personColor, { color });
}

/**
 * People, speakers and the picked person change in one patch, so no state in between still refers
 * to the person who is gone.
 */
export function mergePeople(from: string, into: string): void {
  if (from === into || !personExists(from) || !personExists(into)) return;
  const { people, sources, pickedPersonId } = street();
  recordStep(UNDO_LABEL.personMerge, {
    people: people.filter(({ id }) => id !== from),
    sources: sources.map((source) => patched(source, { speakers: mergePerson(source.speakers, from, into) })),
    pickedPersonId: mergedPerson(pickedPersonId, [{ from, into }]),
  });
  reseedWithStep();
}

export const remapSpeaker = (sourceId: string, label: number, personId: string | null): void =>
  oneStep(UNDO_LABEL.speakerRemap, () => {
    const source = sourceOf(sourceId);
    const changed =
      source &&
      setSpeakerEdits(sourceId, withVoiceOf(source.speakers, label, personId), UNDO_LABEL.speakerRemap);
    // Taking the voice away from everybody (null) frames nothing. Turns marked as forced keep
    // their framing.
    if (changed && personId && street().framingFollowsTurns)
      frameTurnsWhere(sourceId, ({ person, forced }) => person === personId && !forced);
  });

/**
 * An id that doesn't exist clears the pick instead of keeping the previous one.
 */
export const pickPerson = (id: string | null): void =>
  setStreet({ pickedPersonId: personExists(id) ? id : null });
