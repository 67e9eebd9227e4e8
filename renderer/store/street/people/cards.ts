// An interview's faces and people as the screens show them now.
import type { FaceOffer } from '../../../lib/street/bridge/mintSpeakers.ts';
import type { StreetSource } from '../../../lib/street/cut/records.ts';
import { scanReach } from '../../../lib/street/framing/streetDoc.ts';
import { interviewCards, masterPlaceholder, masterTracks, scanShown } from '../../../lib/street/master/MASTER.ts';
import type { FaceCard, PersonCard } from '../../../lib/street/people/personCards.ts';
import { framingOf } from '../framing/derivedFramings.ts';
import { engineTimelineOf } from '../framing/faceSources.ts';
import { street, turnsOf } from '../streetState.ts';
import { scanOf } from '../useFaceScan.ts';
import { followOf } from '../useFollow.ts';

const NOBODY_PLACED: ReadonlySet<string> = new Set();

function factsOf({ id, speakers, durationSec }: StreetSource) {
  const { doc, draft } = framingOf(id) ?? {};
  return { scan: scanOf(id), timeline: engineTimelineOf(id), doc, draft, speakers, durationSec };
}

export const cardsOf = (source: StreetSource): PersonCard[] =>
  interviewCards(factsOf(source), street().whoTalks, turnsOf(source), street().people, NOBODY_PLACED);

export function masterFacesOf(source: StreetSource) {
  const { scan, timeline, doc, draft, speakers, durationSec } = factsOf(source);
  const shown = scanShown(scan, timeline, doc, draft, speakers.faces, street().whoTalks, scanReach(durationSec));
  return masterTracks(scan, doc, draft, speakers.added, (track) => followOf(source.id, track), shown);
}

const faceCardsIn = (cards: readonly PersonCard[]): FaceCard[] => cards.filter((card) => card.kind === 'face');

export const faceCardOf = (source: StreetSource, track: number): FaceCard | undefined =>
  faceCardsIn(cardsOf(source)).find((card) => card.track === track);

const unnamedColour = (card: FaceCard | undefined): number | undefined =>
  card?.personId === null ? card.colorIndex : undefined;

export const placeholderColourOf = (source: StreetSource, track: number): number | undefined =>
  unnamedColour(faceCardOf(source, track));

/** Track → the name and colour that its unnamed face is shown with. */
export function faceOffersOf(source: StreetSource): Map<number, FaceOffer> {
  const [cards, faces] = [cardsOf(source), masterFacesOf(source)];
  const offers = new Map<number, FaceOffer>();
  for (const { track } of [...faceCardsIn(cards), ...faces]) {
    const offer = masterPlaceholder(cards, faces, source.speakers.faces, street().people, track);
    const color = unnamedColour(faceCardsIn(cards).find((card) => card.track === track));
    if (offer) offers.set(track, { name: offer.name, color });
  }
  return offers;
}

/** For each interview, what people made for its voices may be called, and what they must not be mistaken for. */
export function mintContext(sources: readonly StreetSource[]) {
  const offers = new Map(sources.map((source) => [source.id, faceOffersOf(source)]));
  const shownFaces = [...offers.values()].flatMap((byTrack) => [...byTrack.values()]);
  return (sourceId: string) => ({ faceOffers: offers.get(sourceId), shownFaces });
}
