// Closer and wider framing at the playhead. It makes the interview's framing the user's own.
import { isWholeShot } from '../../../../shared/framing/tracks.ts';
import { FLOAT_NOISE } from '../../../../shared/general/sameValue.ts';
import type { LayoutDoc } from '../../../../shared/records/framing.ts';
import { streetLayoutKey } from '../../../lib/framing/layoutKeys.ts';
import { layoutRuns } from '../../../lib/framing/layoutRuns.ts';
import { punchAmountOf, punchCeilingOf } from '../../../lib/framing/punchAmount.ts';
import { framedTrackAt, setPunchAt, setPunchFrom } from '../../../lib/framing/punchIn.ts';
import { clampPunch, PUNCH_NUDGE, PUNCH_REST, PUNCHED_ABOVE } from '../../../lib/framing/punchLevels.ts';
import type { StreetSource } from '../../../lib/street/cut/records.ts';
import { frameTrackBetween } from '../../../lib/street/framing/frameTrackBetween.ts';
import { segmentHolding } from '../../../lib/street/framing/streetDoc.ts';
import { turnAt } from '../../../lib/street/turns/speakerTurns.ts';
import { UNDO_LABEL } from '../../../lib/undo/undoLabels.ts';
import { editLayout } from '../../framing/editLayout.ts';
import { turnsOf, underPlayhead } from '../streetState.ts';
import { framingOf } from './derivedFramings.ts';
import { addedRegionFor, punchTarget } from './faceSources.ts';

/**
 * Hands the change the document, the second within the source and the source itself, all from one
 * look at the playhead. With no interview under the playhead, nothing is edited.
 */
function editHere(
  label: string,
  change: (doc: LayoutDoc, sourceSec: number, source: StreetSource) => LayoutDoc,
): void {
  const here = underPlayhead();
  if (here)
    editLayout(streetLayoutKey(here.source.id), label, (doc) => change(doc, here.sourceSec, here.source));
}

/**
 * Frames the track from the playhead to the end of the turn there. In a turn from 10 to 18 with
 * the playhead at 12, that is 12 to 18. Framing placed by hand within it is replaced too.
 */
function punchedIn(track: number, doc: LayoutDoc, sourceSec: number, source: StreetSource): LayoutDoc {
  // The end is exclusive: where runs 5–12 and 12–20 touch, second 12 belongs to the later one.
  // Outside every run the document comes back as it was.
  const run = layoutRuns(doc).find(({ start, end }) => start <= sourceSec && sourceSec < end);
  if (!run) return doc;
  // Only decides the end where no turn is found: the whole run if this track is framed already,
  // otherwise just the segment that holds the playhead.
  const shot = framedTrackAt(doc, sourceSec) === track ? run : (segmentHolding(doc, sourceSec) ?? run);
  const { end } = turnAt(turnsOf(source), sourceSec) ?? shot;
  return frameTrackBetween(doc, sourceSec, end, track, punchTarget(), {
    replaceManual: true,
    lendFrom: framingOf(source.id)?.draft,
    regionFor: addedRegionFor(source, doc),
  });
}

export const punchInOn = (track: number): void =>
  editHere(UNDO_LABEL.streetPunchIn, (...here) => punchedIn(track, ...here));

/** Punches in, or goes one step closer where the face is punched in on already. */
export const punchCloser = (track: number): void =>
  editHere(UNDO_LABEL.streetPunchIn, (doc, sourceSec, source) => {
    const segment = segmentHolding(doc, sourceSec);
    // Stays falsy while another track is framed here, so that track's punch isn't taken for this
    // one's.
    const region = framedTrackAt(doc, sourceSec) === track && segment?.regions[0];
    const amount = region ? punchAmountOf(doc, segment, region, sourceSec) : PUNCH_REST;
    if (amount <= PUNCHED_ABOVE) return punchedIn(track, doc, sourceSec, source);
    // The lower of the two limits wins. At the ceiling `closer` is no larger than `amount`, and
    // the document is returned unchanged.
    const closer = Math.min(punchCeilingOf(doc), clampPunch(amount + PUNCH_NUDGE));
    return closer > amount + FLOAT_NOISE ? setPunchAt(doc, sourceSec, closer) : doc;
  });

export const punchOutFrom = (): void =>
  editHere(UNDO_LABEL.streetPunchOut, (doc, sourceSec) =>
    isWholeShot(framedTrackAt(doc, sourceSec)) ? doc : setPunchFrom(doc, sourceSec, PUNCH_REST),
  );
