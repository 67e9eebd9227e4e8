/*
 * Asks who is talking in a small row of buttons at a given point. The row gathers a person, nobody
 * or a newly made person, together with a checkbox for the whole voice, closes itself and passes
 * both answers to the caller's `onPick`. The lower function puts this to use for a turn and writes
 * the answer to the store, either for that turn alone or for its voice.
 */
import { useState } from 'react';
import { FACE_MISSING_NOTE } from '../../../lib/keys/streetKeys.ts';
import type { SpeakerTurn } from '../../../lib/street/turns/speakerTurns.ts';
import { UNDO_LABEL } from '../../../lib/undo/undoLabels.ts';
import { showToast } from '../../../store/shell/toast.ts';
import { oneStep } from '../../../store/street/recordStep.ts';
import { useStreet } from '../../../store/street/useStreet.ts';
import { Button } from '../../controls/Button.tsx';
import { openInlineRow } from '../../menu/openInlineRow.ts';
import { PersonButtons } from '../../people/PersonButtons.tsx';
import { rosterItems } from './personItems.tsx';
import styles from './WhoRow.module.css';

interface Point {
  x: number;
  y: number;
}

interface WhoQuestion {
  /** Names the undo step that holds both a new person and what they were picked for. */
  stepLabel: string;
  allowNobody?: boolean;
  /** The answer may be given for a whole voice. */
  offersVoice?: boolean;
  /**
   * `everyTime` starts out false and can turn true only where `offersVoice` shows the checkbox.
   */
  onPick(personId: string | null, everyTime: boolean): void;
}

const street = useStreet.getState;

function WhoRow({ stepLabel, allowNobody, offersVoice, onPick, close }: WhoQuestion & { close(): void }) {
  const people = useStreet((state) => state.people);
  const [everyTime, setEveryTime] = useState(false);
  // Shared by all the buttons. For a new person it runs inside `oneStep`, so adding them and
  // whatever `onPick` records fall under the same undo label.
  function choose(personId: string | null): void {
    close();
    onPick(personId, everyTime);
  }
  return (
    <PersonButtons
      label="Who is talking?"
      items={rosterItems(people)}
      onPick={choose}
      extra={
        <>
          {allowNobody && <Button onClick={() => choose(null)}>Nobody</Button>}
          <Button onClick={() => oneStep(stepLabel, () => choose(street().addPerson()))}>New person</Button>
          {offersVoice && (
            <label className={styles.voice}>
              <input type="checkbox" checked={everyTime} onChange={() => setEveryTime(!everyTime)} />
              Every time this voice speaks
            </label>
          )}
        </>
      }
    />
  );
}

export function openWhoRow({ x, y }: Point, question: WhoQuestion): void {
  openInlineRow({ x, y, render: (close) => <WhoRow {...question} close={close} /> });
}

/** Asks whose turn it is. With `mayNameVoice`, a turn that comes from one voice can name that voice everywhere. */
export function askWhoTalks(at: Point, sourceId: string, turn: SpeakerTurn, mayNameVoice = false): void {
  // Null means that the voice can't be named: the caller didn't allow it, the turn is forced, or
  // it has no speaker. The checkbox is hidden then.
  const voice = mayNameVoice && !turn.forced ? turn.speaker : null;
  openWhoRow(at, {
    stepLabel: UNDO_LABEL.turnAssign,
    allowNobody: true,
    offersVoice: voice !== null,
    onPick(personId, everyTime) {
      // With the box ticked the voice itself is remapped, which isn't limited to this turn;
      // otherwise only the turn with this id is assigned. Null as `personId` stands for nobody in
      // both cases.
      if (everyTime && voice !== null) street().remapSpeaker(sourceId, voice, personId);
      else street().assignTurn(sourceId, turn.id, personId);
      // Checked after the assignment, so the note comes on top of a change that has already been
      // made and doesn't prevent it.
      if (street().faceMissing(sourceId, personId)) showToast(FACE_MISSING_NOTE);
    },
  });
}
