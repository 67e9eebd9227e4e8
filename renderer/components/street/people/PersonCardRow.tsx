/*
 * Shows one person of an interview as a row: face, colour, name, an optional doubt mark and a menu
 * button. A card may stand for a face that nobody has been assigned to yet. For such a card,
 * renaming or recolouring first claims the face, which gives it a person; for a card with a person
 * the same controls edit that person. The name field commits on blur, so the keyboard and a click
 * elsewhere share one path.
 */
import { type KeyboardEvent, useRef, useState } from 'react';
import { SPEAKER_COLORS } from '../../../lib/framing/speakerColors.ts';
import type { PersonCard } from '../../../lib/street/people/personCards.ts';
import { type PersonStat, personStatLabel } from '../../../lib/street/people/personStats.ts';
import type { FollowEntry } from '../../../store/street/useFollow.ts';
import { useStreet } from '../../../store/street/useStreet.ts';
import { Button } from '../../controls/Button.tsx';
import { Icon } from '../../controls/Icons.tsx';
import { PersonButtons } from '../../people/PersonButtons.tsx';
import { FaceThumb } from './FaceThumb.tsx';
import { openCardMenu } from './openCardMenu.ts';
import styles from './PersonCardRow.module.css';
import { rosterItems } from './personItems.tsx';

const street = useStreet.getState;

function NameField({ label, onRename }: { label: string; onRename(name: string): void }) {
  // Null means nothing has been typed, and the field then shows the label from the props. An empty
  // string is a real state: the user has cleared the field.
  const [typed, setTyped] = useState<string | null>(null);
  // A ref and not state, because blur() runs onBlur before the key handler returns, too early for
  // a state update to be seen.
  const isCancelled = useRef(false);

  function onKeyDown(event: KeyboardEvent<HTMLInputElement>): void {
    // While an input method is composing, Enter confirms the characters and must not commit the
    // name.
    if (event.nativeEvent.isComposing || (event.key !== 'Enter' && event.key !== 'Escape')) return;
    // Once the field has lost the focus, the editor would take the key for its own.
    event.preventDefault();
    // Has to be set before blur(), which reads it at once.
    isCancelled.current = event.key === 'Escape';
    event.currentTarget.blur();
  }

  function onBlur(): void {
    // Escape, a blank field and an untouched field all end up falsy, so no rename follows. Typing
    // " Ana " over the label "Ana" trims to the same name and does nothing either.
    const name = isCancelled.current ? '' : typed?.trim();
    // Cleared on each blur; otherwise one Escape would also discard the next edit.
    isCancelled.current = false;
    setTyped(null);
    if (name && name !== label) onRename(name);
  }

  return (
    <input
      className={styles.name}
      aria-label="Person name"
      spellCheck={false}
      autoComplete="off"
      data-commits-on-blur
      value={typed ?? label}
      onChange={(event) => setTyped(event.target.value)}
      {...{ onKeyDown, onBlur }}
    />
  );
}

interface PersonCardRowProps {
  card: PersonCard;
  sourceId: string;
  stat: PersonStat | undefined;
  /** Of a face that was added by hand. */
  follow: FollowEntry['status'] | undefined;
}

export function PersonCardRow({ card, sourceId, stat, follow }: PersonCardRowProps) {
  const people = useStreet((state) => state.people);
  const [confirming, setConfirming] = useState(false);
  const { label, color, personId } = card;
  // Null for someone without a face, which turns off the thumbnail, the retry button and the claim
  // below.
  const face = card.kind === 'face' ? card : null;
  // The unsure id is looked up in the current roster, so the question mark disappears if that
  // person is no longer there.
  const guess = people.find(({ id }) => id === face?.unsure);

  // Takes either an existing person to merge the face into or a name for a new one. The question
  // closes first, whichever control made the claim. Without a face there is nothing to claim and
  // the store is left alone.
  const claim = (as: { into: string } | { name: string; color?: number }): void => {
    setConfirming(false);
    if (face) street().claimFace(sourceId, face.track, as);
  };
  const rename = (name: string) =>
    personId === null ? claim({ name }) : street().renamePerson(personId, name);
  const recolour = (): void => {
    // Steps to the next colour and wraps around: from the last index the remainder is 0, so the
    // first colour follows.
    const next = (card.colorIndex + 1) % SPEAKER_COLORS.length;
    // A face without a person has nowhere to keep a colour, so it is claimed under the label it
    // already shows, with the new colour.
    if (personId === null) claim({ name: label, color: next });
    else street().setPersonColor(personId, next);
  };

  return (
    <li
      className={styles.card}
      title={stat && personStatLabel(stat)}
      data-placeholder={face?.source === 'placeholder' || undefined}
    >
      <div className={styles.line}>
        {face ? (
          <FaceThumb {...{ sourceId, label, color }} track={face.track} />
        ) : (
          <span className={styles.offCamera} style={{ borderColor: color }} title="Off camera" />
        )}
        <button
          type="button"
          className={styles.swatch}
          data-steps
          style={{ color }}
          title={`Change ${label}'s colour`}
          aria-label={`Change ${label}'s colour`}
          onClick={recolour}
        />
        <NameField label={label} onRename={rename} />
        {guess && (
          <button
            type="button"
            className={styles.doubt}
            title={`Not sure who this is — maybe ${guess.name}`}
            aria-expanded={confirming}
            onClick={() => setConfirming(!confirming)}
          >
            ?
          </button>
        )}
        {follow === 'following' && <span className={styles.follow}>Following…</span>}
        {face && follow === 'failed' && (
          <Button
            look="link"
            className={styles.follow}
            onClick={() => street().refollowAddedPerson(sourceId, face.track)}
          >
            Try again
          </Button>
        )}
        <Button
          look="icon"
          aria-label={`More for ${label}`}
          aria-haspopup="menu"
          onClick={(event) => openCardMenu(event.currentTarget, card, sourceId)}
        >
          <Icon>
            {[3, 8, 13].map((cx) => (
              <circle key={cx} cx={cx} cy={8} r={1.3} />
            ))}
          </Icon>
        </Button>
      </div>
      {guess && confirming && (
        <PersonButtons
          label={`Who is ${label}?`}
          lead={{ label: `Yes, ${guess.name}`, onClick: () => claim({ into: guess.id }) }}
          items={rosterItems(people, [guess.id])}
          onPick={(into) => claim({ into })}
        />
      )}
    </li>
  );
}
