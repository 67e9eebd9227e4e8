/*
 * Links faces to people and turns a click on a face into a turn. Binding and claiming both write
 * the speakers first and then renew the framing from them. The two ways of picking claim an
 * unnamed face if they must, pick the person, and then start a turn; `switchTo` goes closer
 * instead when that person talks already. The last two functions only read, and tell whether a
 * person's turns have no face to show.
 */
import type { SpeakerEdits } from '../../../../shared/records/streetProject.ts';
import type { StreetSource } from '../../../lib/street/cut/records.ts';
import { manualTrackFor } from '../../../lib/street/framing/manualFraming.ts';
import { renameFace } from '../../../lib/street/framing/scanMatches.ts';
import { trackForPerson } from '../../../lib/street/framing/turnFraming.ts';
import { newPerson } from '../../../lib/street/people/newPerson.ts';
import { faceCardOf, type SwitchTarget } from '../../../lib/street/people/personCards.ts';
import { turnAt } from '../../../lib/street/turns/speakerTurns.ts';
import { UNDO_LABEL } from '../../../lib/undo/undoLabels.ts';
import { reseedWithStep } from '../framing/derivation.ts';
import { framingOf } from '../framing/derivedFramings.ts';
import { extraTracksOf, faceMatchesOf, manualOptions } from '../framing/faceSources.ts';
import { punchCloser } from '../framing/punches.ts';
import { oneStep } from '../recordStep.ts';
import { personExists, sourceOf, street, turnsOf, underPlayhead } from '../streetState.ts';
import { cardsOf, faceOffersOf, placeholderColourOf } from './cards.ts';
import { pickPerson, setSpeakerEdits } from './roster.ts';
import { startTurnHere } from './turns.ts';

/**
 * Builds new speaker edits and leaves the source untouched. The matches go along so that
 * `renameFace` can take them into account.
 */
const withFaceOf = (source: StreetSource, track: number, personId: string | null): SpeakerEdits => ({
  ...source.speakers,
  faces: renameFace(source.speakers.faces, track, personId, faceMatchesOf(source)),
});

export function bindFace(sourceId: string, track: number, personId: string | null): void {
  const source = sourceOf(sourceId);
  // A face without an entry counts as null, so taking the name off an unnamed face makes no undo
  // step.
  if (!source || (source.speakers.faces[track] ?? null) === personId) return;
  setSpeakerEdits(sourceId, withFaceOf(source, track, personId), UNDO_LABEL.faceBind);
  reseedWithStep();
}

/** Names a face that has no person yet; answers the person's id. */
export function claimFace(
  sourceId: string,
  track: number,
  who: { into: string } | { name: string; color?: number | undefined },
): string | null {
  const source = sourceOf(sourceId);
  // Asks whether the person exists, not whether an id is set: a face bound to somebody who is gone
  // can be claimed anew, while a named one is refused.
  if (!source || personExists(source.speakers.faces[track])) return null;
  // Without a colour of its own, the newcomer takes the one that the unnamed face was shown with,
  // so the face doesn't change colour on being named.
  const newcomer =
    'name' in who
      ? newPerson(street().people, who.name, who.color ?? placeholderColourOf(source, track))
      : undefined;
  // With `into` there is no newcomer to fall back on, so an unknown id ends in null before
  // anything is written.
  const personId = 'into' in who && personExists(who.into) ? who.into : newcomer?.id;
  if (!personId) return null;
  setSpeakerEdits(sourceId, withFaceOf(source, track, personId), UNDO_LABEL.personClaim, newcomer);
  reseedWithStep();
  return personId;
}

/** Naming the face, starting its turn and framing it are undone together. */
const asOnePick = <T>(namesFace: boolean, pick: () => T): T =>
  namesFace ? oneStep(UNDO_LABEL.facePick, pick) : pick();

/** A click on a face: this person talks from here on. */
export function pickFaceHere(sourceId: string, track: number): boolean {
  const source = sourceOf(sourceId);
  if (!source) return false;
  const bound = source.speakers.faces[track];
  // The card is the second source: it may know a person for the track where the face itself has no
  // valid link.
  const known = personExists(bound) ? bound : faceCardOf(cardsOf(source), track)?.personId;
  // Only a pick that also names the face needs the shared step; for a known person the turn is the
  // only edit.
  return asOnePick(!known, () => {
    // Uses the name that the face is offered under at this moment, or an empty one if there is no
    // offer.
    const personId =
      known ?? claimFace(sourceId, track, { name: faceOffersOf(source).get(track)?.name ?? '' });
    if (!personId) return false;
    pickPerson(personId);
    const waitsForWords = street().whoTalks === 'auto' && source.words.length === 0;
    // True also means that picking was enough: the playhead is in another interview, or Automatic
    // has no words yet. Only when neither holds is a turn started, and its result decides.
    return underPlayhead()?.source.id !== sourceId || waitsForWords || startTurnHere(personId);
  });
}

/** Starts the person's turn, or goes closer when they talk already. */
export function switchTo({ personId: known, track, label }: SwitchTarget): 'none' | 'turn' | 'punch' {
  const here = underPlayhead();
  if (!here) return 'none';
  return asOnePick(!known, () => {
    // A target with neither a person nor a track can't be claimed, which ends in 'none'.
    const personId = known ?? (track === null ? null : claimFace(here.source.id, track, { name: label }));
    if (!personId) return 'none';
    pickPerson(personId);
    // Without a track there is no face to go closer on, so a turn is started even if the person
    // talks already.
    if (track === null || turnAt(turnsOf(here.source), here.sourceSec)?.person !== personId)
      return startTurnHere(personId) ? 'turn' : 'none';
    punchCloser(track);
    return 'punch';
  });
}

/** Whether the framing should follow the person's turns, but knows no face of theirs. */
export function faceMissing(sourceId: string, personId: string | null): boolean {
  const [source, entry] = [sourceOf(sourceId), framingOf(sourceId)];
  // The answer is false, not true, while there is no person, no framing, or a framing that doesn't
  // follow the turns.
  if (!personId || !street().framingFollowsTurns || !source || !entry) return false;
  const [{ faces }, { doc, draft }] = [source.speakers, entry];
  // Each mode looks the face up in its own way: Manual goes by the draft, Automatic also by the
  // turns and the current framing.
  const track =
    street().whoTalks === 'manual'
      ? manualTrackFor(personId, faces, draft, manualOptions(source, draft))
      : trackForPerson(personId, faces, turnsOf(source), doc, extraTracksOf(source), draft);
  return track === null;
}

/**
 * A missing or null id stands for the person who is picked now.
 */
export function faceMissingHere(personId?: string | null): boolean {
  const here = underPlayhead();
  return !!here && faceMissing(here.source.id, personId ?? street().pickedPersonId);
}
