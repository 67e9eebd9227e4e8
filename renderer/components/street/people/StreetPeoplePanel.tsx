/*
 * Draws the people group: a switch for who is talking once there are interviews, a card for each
 * person of the current one, and a link that helps to add somebody who is missing. It reads
 * everything from the street stores, joins each card with that person's statistics and, for a
 * face, with its follow status. Changes go back through store actions, so the panel keeps no state
 * of its own.
 */
import { useMemo } from 'react';
import { openContextMenu } from '../../../lib/menu/openContextMenu.ts';
import { cardKey } from '../../../lib/street/people/personCards.ts';
import { personStats } from '../../../lib/street/people/personStats.ts';
import { WHO_TALKS_OPTIONS } from '../../../lib/street/turns/whoTalks.ts';
import { useStreet } from '../../../store/street/useStreet.ts';
import { useFollows, useStreetPeople } from '../../../store/street/useStreetPeople.ts';
import { useStreetTurns } from '../../../store/street/useStreetPieces.ts';
import { Button } from '../../controls/Button.tsx';
import { Group } from '../../controls/Group.tsx';
import { Segmented } from '../../controls/Segmented.tsx';
import { below } from './openCardMenu.ts';
import { PersonCardRow } from './PersonCardRow.tsx';
import styles from './StreetPeoplePanel.module.css';

/**
 * Called at the moment of use, so handlers act on the present state without subscribing a
 * component to it.
 */
const street = useStreet.getState;

/**
 * Offers two ways to add a person. The first needs an interview to click in and is disabled
 * without one; the second adds a person who has no face. The callback treats whatever isn't
 * `click` as off camera, so a further item would need its own branch.
 */
function offerHelp(link: Element, hasInterview: boolean): void {
  const items = [
    {
      id: 'click',
      label: 'Click their face in the interview on the left',
      ...(!hasInterview && { disabled: true, disabledReason: 'Add an interview first' }),
    },
    { id: 'off', label: "They're off camera" },
  ];
  openContextMenu(below(link), items, (picked) =>
    picked === 'click' ? street().armAddFace(true) : street().addPerson(),
  );
}

/** The people of the interview under the playhead, to name, colour and link them. */
export function StreetPeoplePanel() {
  const { sourceId, cards } = useStreetPeople();
  const people = useStreet((state) => state.people);
  const whoTalks = useStreet((state) => state.whoTalks);
  // Selecting a boolean means that this value causes a render only when the list goes from empty
  // to filled or back.
  const hasSources = useStreet((state) => state.sources.length > 0);
  const turns = useStreetTurns();
  // Recomputed only when the people or the turns change, not on every render of the panel.
  const stats = useMemo(() => personStats(people, turns.values()), [people, turns]);
  const follows = useFollows(sourceId);
  return (
    <Group label="People">
      {hasSources && (
        <div className={styles.mode}>
          <span>Who's talking</span>
          <Segmented
            fill
            label="Who's talking"
            segments={WHO_TALKS_OPTIONS}
            value={whoTalks}
            onPick={street().setWhoTalks}
          />
        </div>
      )}
      {sourceId !== null && cards.length > 0 && (
        // A name that is being typed must not land on the same track of the next interview.
        <ul key={sourceId} className={styles.cards}>
          {cards.map((card) => (
            <PersonCardRow
              key={cardKey(card)}
              {...{ card, sourceId }}
              stat={stats.get(card.personId ?? '')}
              follow={card.kind === 'face' ? follows(card.track)?.status : undefined}
            />
          ))}
        </ul>
      )}
      <Button
        look="link"
        className={styles.missing}
        aria-haspopup="menu"
        onClick={(event) => offerHelp(event.currentTarget, sourceId !== null)}
      >
        Someone missing?
      </Button>
    </Group>
  );
}
