import { WHOLE_SHOT_TRACK } from '../../../../shared/framing/tracks.ts';
import { wholeShotDoc, wholeShotRegion } from '../../../../shared/framing/wholeShot.ts';
import { isNum } from '../../../../shared/general/typeGuards.ts';
import type { LayoutDoc } from '../../../../shared/records/framing.ts';
import { inOrder, middleOf, type Span } from '../../../../shared/records/time.ts';
import { PUNCH_REST_TARGET, type PunchTarget } from '../../framing/punchLevels.ts';
import { regionForTrack } from '../../framing/setRegionFollow.ts';
import type { SpeakerTurn } from '../turns/speakerTurns.ts';
import { frameTrackBetween, type RegionFor } from './frameTrackBetween.ts';
import { placedWhereSeen, type Sightings } from './namedPeople.ts';
import { extentOf } from './streetDoc.ts';
import { type Faces, trackForPerson } from './turnFraming.ts';

export interface ManualOptions {
  target: PunchTarget;
  /** Added people, and scanned faces that the engine's framing doesn't know. */
  extraTracks?: readonly number[] | undefined;
  regionFor?: RegionFor | undefined;
  seen?: Sightings | undefined;
  /** False: the framing doesn't follow the turns. */
  follow?: boolean | undefined;
}

/** Regions from the engine's draft, moved to where the scan saw the person then. */
const lendFor =
  (lender: LayoutDoc, { regionFor, seen }: ManualOptions): RegionFor =>
  (track, start, end) => {
    const own = regionFor?.(track, start, end);
    if (own) return own;
    const middle = middleOf({ start, end });
    const lent = regionForTrack(lender, track, middle);
    return lent && placedWhereSeen(lent, seen?.(track, start, end) ?? [], middle);
  };

/** By the user's own binding alone, and only a track that can be framed. */
export function manualTrackFor(
  person: string,
  faces: Faces,
  lender: LayoutDoc,
  options: ManualOptions,
  { start, end }: Span = { start: 0, end: extentOf(lender) },
): number | null {
  const track = trackForPerson(person, faces, [], lender, options.extraTracks);
  return track !== null && lendFor(lender, options)(track, start, end) ? track : null;
}

export const frameWholeShotBetween = (
  doc: LayoutDoc,
  start: number,
  end: number,
  { replaceManual = false } = {},
): LayoutDoc =>
  frameTrackBetween(doc, start, end, WHOLE_SHOT_TRACK, PUNCH_REST_TARGET, {
    replaceManual,
    regionFor: (_, from, to) => wholeShotRegion(doc.sourceWidth, doc.sourceHeight, from, to),
  });

/** From `start` to `end`: the marked person's face in each turn, and the whole shot everywhere else. */
export function manualFramingBetween(
  doc: LayoutDoc,
  lender: LayoutDoc,
  turns: readonly SpeakerTurn[],
  faces: Faces,
  start: number,
  end: number,
  options: ManualOptions,
): LayoutDoc {
  const regionFor = lendFor(lender, options);
  let [framed, cursor] = [doc, start];
  for (const turn of inOrder(turns)) {
    const [from, to] = [Math.max(start, turn.start), Math.min(end, turn.end)];
    if (to <= from) continue;
    const track = turn.person === null ? null : manualTrackFor(turn.person, faces, lender, options, turn);
    framed = frameWholeShotBetween(framed, cursor, from);
    framed =
      track === null
        ? frameWholeShotBetween(framed, from, to)
        : frameTrackBetween(framed, from, to, track, options.target, { regionFor });
    cursor = Math.max(cursor, to);
  }
  return frameWholeShotBetween(framed, cursor, end);
}

/** The framing of a whole interview in which the user says who talks. */
export function manualFraming(
  lender: LayoutDoc,
  turns: readonly SpeakerTurn[],
  faces: Faces,
  durationSec: number,
  options: ManualOptions,
): LayoutDoc {
  const end = Math.max(isNum(durationSec) ? durationSec : 0, extentOf(lender));
  const base = wholeShotDoc(lender.sourceWidth, lender.sourceHeight, end);
  return options.follow === false ? base : manualFramingBetween(base, lender, turns, faces, 0, end, options);
}
