/*
 * Opens a small row under the pointer that asks who a clicked face belongs to, and writes the
 * answer to the street store. The opener first checks whether the click lands on a face that is
 * already detected and has a card. If so, the row offers that face's card before anything else;
 * otherwise, or after "Someone else", it adds a person at the click. Picking an answer closes the
 * row.
 */
import { useState } from 'react';
import { isAddedTrack } from '../../../../shared/framing/tracks.ts';
import type { AddedClick } from '../../../../shared/records/people.ts';
import { sourceIn } from '../../../lib/street/cut/assemble.ts';
import { detectedFaceAt } from '../../../lib/street/framing/addedPeople.ts';
import type { Faces } from '../../../lib/street/framing/turnFraming.ts';
import type { MaybeDoc } from '../../../lib/street/master/scanShown.ts';
import { type FaceCard, faceCardOf, type PersonCard } from '../../../lib/street/people/personCards.ts';
import { placeholderName, placeholderStart } from '../../../lib/street/people/placeholders.ts';
import { useStreet } from '../../../store/street/useStreet.ts';
import { Button } from '../../controls/Button.tsx';
import { openInlineRow } from '../../menu/openInlineRow.ts';
import { PersonButtons } from '../../people/PersonButtons.tsx';
import { rosterItems } from '../people/personItems.tsx';

const street = useStreet.getState;
const BELOW_POINTER_PX = 8;

/** Whoever has a face that the engine found needs no second one. */
const addFaceExclude = (faces: Faces): string[] =>
  Object.entries(faces).flatMap(([track, personId]) => (isAddedTrack(Number(track)) ? [] : personId));

interface AddFaceRowProps {
  sourceId: string;
  click: AddedClick;
  /** The face under the click, when it is known already. */
  found: FaceCard | undefined;
  close(): void;
}

function AddFaceRow({ sourceId, click, found, close }: AddFaceRowProps) {
  const people = useStreet((state) => state.people);
  const faces = useStreet(({ sources }) => sourceIn(sources, sourceId)?.speakers.faces);
  // Set once and never reset here: after "Someone else" the row keeps offering to add a person
  // until it closes.
  const [isSomeoneElse, setSomeoneElse] = useState(false);

  if (found && !isSomeoneElse)
    return (
      <PersonButtons
        label="This face was already found"
        lead={{ label: `It's ${found.label} (already found)`, onClick: close }}
        items={rosterItems(people, found.personId === null ? [] : [found.personId])}
        onPick={(into) => {
          // A face without a person is claimed for the pick, while one that already has a person
          // is bound to the picked one instead. Both use the found track, so no second face is
          // added.
          if (found.personId === null) street().claimFace(sourceId, found.track, { into });
          else street().bindFace(sourceId, found.track, into);
          close();
        }}
        extra={<Button onClick={() => setSomeoneElse(true)}>Someone else</Button>}
      />
    );

  // A string is the id of someone in the roster; an object with a name asks for a new person under
  // that name.
  const add = (who: string | { name: string }): void => {
    street().addPersonAt(sourceId, click, who);
    close();
  };
  return (
    <PersonButtons
      label="Who is this?"
      items={rosterItems(people, addFaceExclude(faces ?? {}))}
      onPick={add}
      extra={
        <Button onClick={() => add({ name: placeholderName(placeholderStart(people)) })}>New person</Button>
      }
    />
  );
}

/** Asks, under the pointer, whose face was clicked. */
export function openMasterFace(
  sourceId: string,
  click: AddedClick,
  cards: readonly PersonCard[],
  { clientX, clientY }: { clientX: number; clientY: number },
  doc: MaybeDoc,
  draft: MaybeDoc,
): void {
  // The draft is asked when the finished document is absent or has no face at the click. Track 0
  // survives, since both ?? and the typeof test look for a missing value and not a falsy one.
  const track = (doc && detectedFaceAt(doc, click)) ?? (draft && detectedFaceAt(draft, click));
  // A detected track without a card also leaves this undefined, and the row then starts with the
  // plain question.
  const found = typeof track === 'number' ? faceCardOf(cards, track) : undefined;
  openInlineRow({
    x: clientX,
    y: clientY + BELOW_POINTER_PX,
    render: (close) => <AddFaceRow {...{ sourceId, click, found, close }} />,
  });
}
