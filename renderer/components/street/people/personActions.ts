// What a click on a person does, wherever they are shown.
import { startTurnOrSay } from '../../../lib/keys/streetKeys.ts';
import { faceCardOf, type PersonCard, type SwitchTarget } from '../../../lib/street/people/personCards.ts';
import { UNDO_LABEL } from '../../../lib/undo/undoLabels.ts';
import { showToast } from '../../../store/shell/toast.ts';
import { oneStep } from '../../../store/street/recordStep.ts';
import { useStreet } from '../../../store/street/useStreet.ts';
import { openPersonPicker } from './openPersonPicker.ts';

const street = useStreet.getState;

/** Says so when nothing started, or when the framing can't follow the person, who is the picked one unless named. */
export const startTurnAloud = (start: () => boolean, personId?: string): void =>
  void startTurnOrSay(start, showToast, () => street().faceMissingHere(personId));

export const giveTurn = (target: SwitchTarget): void =>
  startTurnAloud(() => street().switchTo(target) !== 'none');

export function askWhoThisIs(
  { clientX, clientY }: { clientX: number; clientY: number },
  sourceId: string,
  track: number,
  cards: readonly PersonCard[],
): void {
  openPersonPicker({
    x: clientX,
    y: clientY,
    title: 'Who is this?',
    current: faceCardOf(cards, track)?.personId ?? null,
    allowNobody: true,
    onPick: (personId) => street().bindFace(sourceId, track, personId),
    onNew: (name) => nameFaceAnew(sourceId, track, name),
  });
}

/** One undo step: a new person of that name, who is this face. */
export function nameFaceAnew(sourceId: string, track: number, name: string): void {
  const { claimFace, bindFace, addPerson } = street();
  // Only a face that is nobody's can be claimed.
  if (claimFace(sourceId, track, { name }) === null)
    oneStep(UNDO_LABEL.faceBind, () => bindFace(sourceId, track, addPerson(name)));
}
