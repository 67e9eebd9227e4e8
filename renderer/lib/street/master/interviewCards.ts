/*
 * Builds the people cards of one interview from its scan, framing and speaker edits. scanShownOf
 * first works out how the scan counts in the given mode. If the scan decides, the tracks of the
 * master shot are handed to resolveCards, so that both show the same people in the same order;
 * otherwise resolveCards gets no list of tracks.
 */
import type { ReframeTimeline } from '../../../../shared/records/framing.ts';
import type { AddedPerson, SpeakerEdits, StreetPerson } from '../../../../shared/records/streetProject.ts';
import { scanReach } from '../framing/streetDoc.ts';
import { type PersonCard, resolveCards } from '../people/personCards.ts';
import type { SpeakerTurn } from '../turns/speakerTurns.ts';
import type { WhoTalks } from '../turns/whoTalks.ts';
import { masterTracks } from './masterTracks.ts';
import { decidingScan, type MaybeDoc, type MaybeScan, type ScanShown, scanShown } from './scanShown.ts';

/** Everything that is known of the faces of one interview. */
export interface InterviewFacts {
  scan: MaybeScan;
  /** The engine's own framing. */
  timeline: ReframeTimeline | null | undefined;
  doc: MaybeDoc;
  draft: MaybeDoc;
  speakers: SpeakerEdits;
  /**
   * In seconds; scanReach limits it to the part that is listened to before the scan is judged.
   */
  durationSec: number;
}

export const scanShownOf = (facts: InterviewFacts, mode: WhoTalks): ScanShown =>
  scanShown(
    facts.scan,
    facts.timeline,
    facts.doc,
    facts.draft,
    facts.speakers.faces,
    mode,
    scanReach(facts.durationSec),
  );

/** When the scan decides, the cards list the very people of the master shot. */
const manualCardTracks = (
  scan: MaybeScan,
  doc: MaybeDoc,
  draft: MaybeDoc,
  added: readonly AddedPerson[] | undefined,
  shown: ScanShown,
): number[] | undefined =>
  decidingScan(scan, shown)
    ? masterTracks(scan, doc, draft, added, () => null, shown).map(({ track }) => track)
    : undefined;

export function interviewCards(
  facts: InterviewFacts,
  mode: WhoTalks,
  turns: readonly SpeakerTurn[],
  people: readonly StreetPerson[],
  placed: ReadonlySet<string>,
): PersonCard[] {
  const { scan, doc, draft, speakers } = facts;
  // Undefined unless the scan decides. The follow callback can return null here, since just the
  // track numbers are kept.
  const tracks = manualCardTracks(scan, doc, draft, speakers.added, scanShownOf(facts, mode));
  // Voice matches count in 'auto' alone, and the tracks key is left out rather than passed as
  // undefined.
  return resolveCards(doc, speakers, turns, people, placed, draft, {
    matches: mode === 'auto',
    ...(tracks && { tracks }),
  });
}
