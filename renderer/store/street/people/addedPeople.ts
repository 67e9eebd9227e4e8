/*
 * Adds people to an interview by clicks on faces, and removes them again. Each has a track of
 * their own, numbered from `ADDED_TRACK_BASE`, that `faces` links to a person's id. Adding stores
 * the click, renews the framing and then starts following the face. Removing does the opposite in
 * one undo step: it takes the person out, stops the following and frames anew where the track was
 * shown.
 */
import { ADDED_TRACK_BASE } from '../../../../shared/framing/tracks.ts';
import { without } from '../../../../shared/general/without.ts';
import type { AddedClick } from '../../../../shared/records/people.ts';
import type { SpeakerEdits } from '../../../../shared/records/streetProject.ts';
import { streetLayoutKey } from '../../../lib/framing/layoutKeys.ts';
import { addedPersonFor } from '../../../lib/street/framing/addedPeople.ts';
import { restoreDraftWhere } from '../../../lib/street/framing/namedPeople.ts';
import { newPerson } from '../../../lib/street/people/newPerson.ts';
import { UNDO_LABEL } from '../../../lib/undo/undoLabels.ts';
import { editLayout } from '../../framing/editLayout.ts';
import { reseedWithStep } from '../framing/derivation.ts';
import { framingOf } from '../framing/derivedFramings.ts';
import { frameManualOver, stretchesOn } from '../framing/frameTurns.ts';
import { oneStep } from '../recordStep.ts';
import { personExists, sourceOf, street } from '../streetState.ts';
import { useFollow } from '../useFollow.ts';
import { followAddedPerson } from './addedFollows.ts';
import { setSpeakerEdits } from './roster.ts';

/** A click on a face that the engine didn't find; answers its track. `who` is a person's id, or a new name. */
export function addPersonAt(
  sourceId: string,
  click: AddedClick,
  who: string | { name: string },
): number | null {
  const speakers = sourceOf(sourceId)?.speakers;
  const newcomer = typeof who === 'string' ? undefined : newPerson(street().people, who.name);
  // An id that no longer exists isn't turned into a name: nothing is stored and the answer is
  // null.
  const personId = typeof who === 'string' && personExists(who) ? who : newcomer?.id;
  if (!speakers || !personId) return null;
  const { added = [], faces, addedNext = ADDED_TRACK_BASE } = speakers;
  // Someone who was already added to this interview gets one more click on the same track, not a
  // second track.
  const known = added.find(({ track }) => faces[track] === personId);
  // A counter below the base is lifted to it. With `addedNext` at base + 2, a newcomer gets base +
  // 2 and the counter moves on to base + 3.
  const track = known?.track ?? Math.max(addedNext, ADDED_TRACK_BASE);
  const person = { track, clicks: [...(known?.clicks ?? []), click] };
  const next: SpeakerEdits = known
    ? { ...speakers, added: added.with(added.indexOf(known), person) }
    : {
        ...speakers,
        added: [...added, person],
        addedNext: track + 1,
        faces: { ...faces, [track]: personId },
      };
  setSpeakerEdits(sourceId, next, known ? UNDO_LABEL.addedPersonClick : UNDO_LABEL.addedPersonAdd, newcomer);
  reseedWithStep();
  // The old number of clicks is the index of the new one: after two clicks it is 2, and only the
  // third is followed. For a new track it is undefined, which means all clicks.
  followAddedPerson(sourceId, track, known?.clicks.length);
  return track;
}

export function removeAddedPerson(sourceId: string, track: number): void {
  const speakers = sourceOf(sourceId)?.speakers;
  if (!speakers || !addedPersonFor(speakers.added, track)) return;
  // `added` is left out of `rest` so that it vanishes with the last person. `addedNext` stays in
  // `rest`, so a removed track's number isn't handed out again.
  const { added = [], faces, ...rest } = speakers;
  const left = added.filter((person) => person.track !== track);
  const next = { ...rest, faces: without(faces, [String(track)]), ...(left.length > 0 && { added: left }) };
  const label = UNDO_LABEL.addedPersonRemove;
  oneStep(label, () => {
    setSpeakerEdits(sourceId, next, label);
    useFollow.getState().cancel(sourceId, track);
    // Without a framing there is nothing to repair, but the person is gone and the following has
    // stopped.
    const entry = framingOf(sourceId);
    if (!entry) return;
    // In Manual the stretches come from the marked turns again; otherwise the draft is put back
    // where this track was.
    if (street().whoTalks === 'manual')
      frameManualOver(sourceId, stretchesOn(entry.doc, track), { label, replaceManual: true });
    else editLayout(streetLayoutKey(sourceId), label, (doc) => restoreDraftWhere(doc, entry.draft, track));
  });
}
