import type { LayoutDoc } from '../../../../shared/records/framing.ts';
import type { SpeakerEdits } from '../../../../shared/records/streetProject.ts';
import { inOrder } from '../../../../shared/records/time.ts';
import type { PunchTarget } from '../../framing/punchLevels.ts';
import { faceMatches } from '../turns/faceMatches.ts';
import type { SpeakerTurn } from '../turns/speakerTurns.ts';
import { frameTrackBetween, type RegionFor } from './frameTrackBetween.ts';
import { peopleIn } from './streetDoc.ts';

/** Face track → person id. */
export type Faces = SpeakerEdits['faces'];

/** The face that the user bound to the person, else an unbound one that surely has their voice. */
export function trackForPerson(
  person: string,
  faces: Faces,
  turns: readonly SpeakerTurn[],
  doc: LayoutDoc,
  extraTracks: readonly number[] = [],
  draft?: LayoutDoc | null,
): number | null {
  const shown = [...new Set([...peopleIn(doc), ...extraTracks, ...peopleIn(draft)])];
  const bound = shown.filter((track) => faces[track] === person);
  // The lowest wins, so that a track of the engine's comes before an added one, and that before one of the scan.
  if (bound.length > 0) return Math.min(...bound);
  const matches = faceMatches(turns, draft ?? doc);
  const isTheirs = (track: number) => matches.get(track)?.confident && matches.get(track)?.person === person;
  return shown.find((track) => !(track in faces) && isTheirs(track)) ?? null;
}

export type TurnFilter = (turn: SpeakerTurn) => boolean;

interface SyncOptions {
  /** Which turns to frame; all of them still tell whose face is whose. */
  isChosen?: TurnFilter;
  regionFor?: RegionFor | undefined;
  extraTracks?: readonly number[] | undefined;
  draft?: LayoutDoc | null | undefined;
}

/** Shows each turn's person wherever their face is known. */
export function syncTurnFraming(
  doc: LayoutDoc,
  turns: readonly SpeakerTurn[],
  faces: Faces,
  target: PunchTarget,
  { isChosen = () => true, regionFor, extraTracks, draft }: SyncOptions = {},
): LayoutDoc {
  const chosen = inOrder(turns).filter(isChosen);
  const people = new Set(chosen.flatMap(({ person }) => person ?? []));
  // Against the given document: framing one turn must not change whose face another has.
  const tracks = new Map<string | null, number | null>(
    [...people].map((person) => [person, trackForPerson(person, faces, turns, doc, extraTracks, draft)]),
  );
  return chosen.reduce((framed, { start, end, person }) => {
    const track = tracks.get(person) ?? null;
    return track === null
      ? framed
      : frameTrackBetween(framed, start, end, track, target, { regionFor, lendFrom: draft });
  }, doc);
}
