/*
 * Connects the shared keys and buttons to the street store. streetKeys builds its answer from the
 * present state: the people who can be switched to at the playhead, the one picked last, and the
 * actions on turns and framing.
 */
import { installModeActions, type StreetKeys } from '../../lib/modes/modeActions.ts';
import { placedPeople, type SwitchTarget, targetOf } from '../../lib/street/people/personCards.ts';
import { framingOf } from './framing/derivedFramings.ts';
import { cardsOf } from './people/cards.ts';
import { streetPlayback } from './streetPlayback.ts';
import { turnsOf, underPlayhead } from './streetState.ts';
import { useStreet } from './useStreet.ts';
import { useStreetInterview } from './useStreetInterview.ts';

function streetKeys(): StreetKeys | null {
  const street = useStreet.getState();
  const { sources, framingOpen } = street;
  // Without interviews there is nothing for the keys to act on.
  if (sources.length === 0) return null;
  const source = underPlayhead()?.source;
  // Cards belong to the interview under the playhead; in a gap there are none, and the list of
  // people is empty.
  const cards = source ? cardsOf(source, placedPeople(sources, sources.map(turnsOf))) : [];
  const people = cards.map((card) => ({ label: card.label, target: targetOf(card) }));
  const picked = street.people.find(({ id }) => id === street.pickedPersonId);
  // The picked person may have no card in this interview. The fallback in lastUsed then names them
  // without a face track.
  const onCard = people.find(({ target }) => target.personId === picked?.id)?.target;
  return {
    people,
    lastUsed: picked ? (onCard ?? { personId: picked.id, track: null, label: picked.name }) : null,
    switchTo: (target) => street.switchTo(target as SwitchTarget) !== 'none',
    faceMissing: () => street.faceMissingHere(),
    endTurn: street.endTurnHere,
    jump: street.jumpBoundary,
    trimHere: street.trimHere,
    toggleFrameEdit() {
      // Opening needs a framing for the interview under the playhead, but closing works anywhere.
      if (!framingOpen && !(source && framingOf(source.id))) return false;
      street.setFramingOpen(!framingOpen);
      return true;
    },
  };
}

/** Gives the shared keys and buttons Street's own playback and actions. */
export const installStreetMode = (): void =>
  installModeActions('street', {
    ...streetPlayback,
    // A function, so that each request sees the current store.
    keys: () => ({ street: streetKeys() }),
    missing: () => (useStreet.getState().sources.length > 0 ? null : 'Drop your interviews first'),
    dialogOpen: () => useStreetInterview.getState().dialogOpen,
  });
