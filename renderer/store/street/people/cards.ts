// An interview's faces and people as the screens show them now.
import type { FaceOffer } from '../../../lib/street/bridge/mintSpeakers.ts';
import type { StreetSource } from '../../../lib/street/cut/records.ts';
import {
  type InterviewFacts,
  interviewCards,
  scanShownOf,
} from '../../../lib/street/master/interviewCards.ts';
import { masterPlaceholder } from '../../../lib/street/master/masterChips.ts';
import { masterTracks } from '../../../lib/street/master/masterTracks.ts';
import { type FaceCard, faceCardOf, type PersonCard } from '../../../lib/street/people/personCards.ts';
import { framingOf } from '../framing/derivedFramings.ts';
import { engineTimelineOf } from '../framing/faceSources.ts';
import { street, turnsOf } from '../streetState.ts';
import { scanOf } from '../useFaceScan.ts';
import { followOf } from '../useFollow.ts';

const NOBODY_PLACED: ReadonlySet<string> = new Set();

/**
 * Gathers what the cards and the master's faces are both worked out from. Before there is a
 * framing, `doc` and `draft` are undefined.
 */
function factsOf({ id, speakers, durationSec }: StreetSource): InterviewFacts {
  const { doc, draft } = framingOf(id) ?? {};
  return { scan: scanOf(id), timeline: engineTimelineOf(id), doc, draft, speakers, durationSec };
}

export const cardsOf = (source: StreetSource, placed = NOBODY_PLACED): PersonCard[] =>
  interviewCards(factsOf(source), street().whoTalks, turnsOf(source), street().people, placed);

/**
 * The same facts serve for the tracks and for the scan that is shown, so both speak of one state.
 * Added people also bring in what following them has found.
 */
function masterFacesOf(source: StreetSource) {
  const facts = factsOf(source);
  const { scan, doc, draft, speakers } = facts;
  const shown = scanShownOf(facts, street().whoTalks);
  return masterTracks(scan, doc, draft, speakers.added, (track) => followOf(source.id, track), shown);
}

/**
 * Only a card whose person is null gives a colour. A named face and a missing card both give
 * undefined.
 */
const unnamedColour = (card: FaceCard | undefined): number | undefined =>
  card?.personId === null ? card.colorIndex : undefined;

export const placeholderColourOf = (source: StreetSource, track: number): number | undefined =>
  unnamedColour(faceCardOf(cardsOf(source), track));

/** Track → the name and colour that its unnamed face is shown with. */
export function faceOffersOf(source: StreetSource): Map<number, FaceOffer> {
  const [cards, faces] = [cardsOf(source), masterFacesOf(source)];
  const offers = new Map<number, FaceOffer>();
  // A track may come from both lists; it is then worked out twice, but the map keeps one entry. A
  // master face without a card can still get an offer, only without a colour.
  for (const { track } of [...cards.filter((card) => card.kind === 'face'), ...faces]) {
    const offer = masterPlaceholder(cards, faces, source.speakers.faces, street().people, track);
    const color = unnamedColour(faceCardOf(cards, track));
    // Tracks without a placeholder stay out of the map, so a lookup for them gives undefined.
    if (offer) offers.set(track, { name: offer.name, color });
  }
  return offers;
}

/** For each interview, what people made for its voices may be called, and what they must not be mistaken for. */
export function mintContext(sources: readonly StreetSource[]) {
  // The offers of all the given interviews are worked out once, and the returned function only
  // looks them up. If two interviews have 2 and 3 offers, each gets its own under `faceOffers` but
  // all 5 in `shownFaces`. An id that wasn't given gets undefined offers and the same 5.
  const offers = new Map(sources.map((source) => [source.id, faceOffersOf(source)]));
  const shownFaces = [...offers.values()].flatMap((byTrack) => [...byTrack.values()]);
  return (sourceId: string) => ({ faceOffers: offers.get(sourceId), shownFaces });
}
