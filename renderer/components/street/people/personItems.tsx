/*
 * Turns people and person cards into the items that the shared person buttons show. One mapping
 * starts from the list of people and can leave some out; the other starts from cards and adds a
 * thumbnail for faces.
 */
import type { StreetPerson } from '../../../../shared/records/streetProject.ts';
import { paletteColor } from '../../../lib/framing/speakerColors.ts';
import { cardKey, type PersonCard } from '../../../lib/street/people/personCards.ts';
import { PERSON_THUMB_PX, type PersonButtonItem } from '../../people/PersonButtons.tsx';
import { FaceThumb } from './FaceThumb.tsx';

/**
 * Keys are person ids, so a picked key can be used directly as the person's id. The order of
 * `people` is kept.
 */
export const rosterItems = (
  people: readonly StreetPerson[],
  excluded: readonly string[] = [],
): PersonButtonItem[] =>
  people
    .filter(({ id }) => !excluded.includes(id))
    .map(({ id, name, color }) => ({ key: id, label: name, color: paletteColor(color) }));

/** With a `moment`, whoever talks then is marked, and so are the faces in the frame. */
export const cardItems = (
  cards: readonly PersonCard[],
  sourceId: string | null,
  moment?: { talking: string | null; framed: readonly number[] },
): PersonButtonItem[] =>
  cards.map((card) => ({
    key: cardKey(card),
    label: card.label,
    color: card.color,
    thumb:
      card.kind === 'face' ? (
        <FaceThumb
          sourceId={sourceId}
          track={card.track}
          label={card.label}
          color={card.color}
          size={PERSON_THUMB_PX}
        />
      ) : null,
    ...(moment && {
      active: card.personId !== null && card.personId === moment.talking,
      soft: card.kind === 'face' && moment.framed.includes(card.track),
    }),
  }));
