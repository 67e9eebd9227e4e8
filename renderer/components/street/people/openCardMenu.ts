/*
 * Opens the menu of a person card and carries out what is picked in it. Two of its items lead on
 * to the person picker, which opens at the same point as the menu and ends in a store action.
 * Which items appear, and what "same person" does, depends on whether the card is a face and
 * whether it already has a person.
 */
import type { ContextMenuItem } from '../../../lib/menu/menuItem.ts';
import { openContextMenu } from '../../../lib/menu/openContextMenu.ts';
import type { PersonCard } from '../../../lib/street/people/personCards.ts';
import { useStreet } from '../../../store/street/useStreet.ts';
import { openPersonPicker } from './openPersonPicker.ts';
import { nameFaceAnew } from './personActions.ts';

const street = useStreet.getState;

/** A pointer position under a button, for a menu that hangs from it. */
export function below(button: Element) {
  const { left, bottom } = button.getBoundingClientRect();
  return { clientX: left, clientY: bottom, buttons: 0, ctrlKey: false };
}

function itemsFor(card: PersonCard): ContextMenuItem[] {
  // `every` is true for an empty list, so this also covers having no people at all. A card without
  // a person counts as alone only in that case, since no id equals null.
  const isAlone = street().people.every(({ id }) => id === card.personId);
  // For a card without a person this can end up as false, and spreading false adds nothing to the
  // item.
  const why = isAlone
    ? { disabled: true, disabledReason: 'Nobody else is named yet' }
    : card.personId !== null && { title: 'Treat them as one person in every interview' };
  return [
    ...(card.kind === 'face' ? [{ id: 'face', label: 'This face is…' }] : []),
    { id: 'same', label: 'Same person as…', ...why },
    ...(card.kind === 'face' && card.added ? [{ id: 'remove', label: 'Remove', danger: true }] : []),
  ];
}

export function openCardMenu(button: Element, card: PersonCard, sourceId: string): void {
  const anchor = below(button);
  const at = { x: anchor.clientX, y: anchor.clientY };
  // A card that has a person is merged into the chosen one; a face that has none is claimed for
  // them instead.
  const makeSameAs = (into: string | null): void => {
    if (into === null) return;
    if (card.personId !== null) street().mergePeople(card.personId, into);
    else if (card.kind === 'face') street().claimFace(sourceId, card.track, { into });
  };

  openContextMenu(anchor, itemsFor(card), (picked) => {
    if (picked === 'same')
      openPersonPicker({
        ...at,
        title: 'Same person as…',
        current: null,
        exclude: card.personId === null ? [] : [card.personId],
        allowNew: false,
        onPick: makeSameAs,
      });
    // From here on the actions need `card.track`, which is read only for face cards.
    if (card.kind !== 'face') return;
    if (picked === 'remove') street().removeAddedPerson(sourceId, card.track);
    if (picked === 'face')
      openPersonPicker({
        ...at,
        title: 'This face is…',
        current: card.personId,
        allowNobody: card.source === 'bound',
        onPick: (personId) => street().bindFace(sourceId, card.track, personId),
        onNew: (name) => nameFaceAnew(sourceId, card.track, name),
      });
  });
}
