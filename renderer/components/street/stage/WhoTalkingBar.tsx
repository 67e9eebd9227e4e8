/*
 * Draws the toolbar under the stage for the interview at the playhead. Each control acts from the
 * playhead's moment: a person button gives the turn, "Wide" asks the store to punch out, and the
 * stepper edits the interview's layout under an undo label. Cards, layout and time come from the
 * shared hooks, so the bar follows the cut from one interview to the next.
 */
import { FLOAT_NOISE } from '../../../../shared/general/sameValue.ts';
import type { LayoutDoc } from '../../../../shared/records/framing.ts';
import { streetLayoutKey } from '../../../lib/framing/layoutKeys.ts';
import { punchAmountOf, punchCeilingOf, stepperLocked } from '../../../lib/framing/punchAmount.ts';
import { setPunchAt } from '../../../lib/framing/punchIn.ts';
import { clampPunch, PUNCH_NUDGE, PUNCH_REST } from '../../../lib/framing/punchLevels.ts';
import { withKey } from '../../../lib/keys/shortcutLabels.ts';
import { segmentHolding } from '../../../lib/street/framing/streetDoc.ts';
import { cardKey, targetOf } from '../../../lib/street/people/personCards.ts';
import { activeAt } from '../../../lib/street/people/themes.ts';
import { UNDO_LABEL } from '../../../lib/undo/undoLabels.ts';
import { useEditor } from '../../../store/editor/useEditor.ts';
import { editLayout } from '../../../store/framing/editLayout.ts';
import { useStreet } from '../../../store/street/useStreet.ts';
import { useSourceSec, useStreetPeople } from '../../../store/street/useStreetPeople.ts';
import { Button } from '../../controls/Button.tsx';
import { IconMinus, IconPlus } from '../../controls/Icons.tsx';
import stepper from '../../controls/Stepper.module.css';
import { PersonButtons } from '../../people/PersonButtons.tsx';
import { giveTurn } from '../people/personActions.ts';
import { cardItems } from '../people/personItems.tsx';
import styles from './WhoTalkingBar.module.css';

const PEOPLE_WITH_KEYS = 4;

function PunchStepper({ sourceId, doc, sourceSec }: { sourceId: string; doc: LayoutDoc; sourceSec: number }) {
  const level = useEditor((state) => state.punchAmount);
  const segment = segmentHolding(doc, sourceSec);
  // A moment that no segment of the layout covers has no closeness to set, so the stepper is left
  // out.
  if (!segment) return null;
  // The first region speaks for the segment; one without regions reads as the resting level.
  const [region] = segment.regions;
  const amount = region ? punchAmountOf(doc, segment, region, sourceSec) : PUNCH_REST;

  const stepButton = (way: 1 | -1) => {
    // A step that would pass the ceiling stops on it: with a nudge of 0.1, going closer from 1.2
    // under a ceiling of 1.25 gives 1.25. The click writes this finished level, not an increment.
    const next = Math.min(clampPunch(amount + way * PUNCH_NUDGE), punchCeilingOf(doc, segment.layout));
    // Times `way`, the difference is the distance gained in the wanted direction. At the ceiling
    // "Closer" gains 0 and is disabled; if the amount lies above it, say 1.3 over 1.25, the gain
    // is -0.05 and it is disabled too. The noise limit keeps a rounding remainder from passing for
    // a step.
    return (
      <Button
        look="icon"
        aria-label={way > 0 ? 'Closer' : 'Wider'}
        disabled={stepperLocked(segment) || (next - amount) * way <= FLOAT_NOISE}
        onClick={() =>
          editLayout(streetLayoutKey(sourceId), UNDO_LABEL.streetPunchIn, (now) =>
            setPunchAt(now, sourceSec, next),
          )
        }
      >
        {way > 0 ? <IconPlus size={14} /> : <IconMinus size={14} />}
      </Button>
    );
  };
  // The tooltip names the editor's default level, while the number between the buttons is the
  // amount at the playhead.
  return (
    <div
      className={`${stepper.stepper} ${styles.punch}`}
      title={`How close the frame sits (${level} by default)`}
    >
      {stepButton(-1)}
      <output className="num" aria-live="polite">
        {amount.toFixed(2)}×
      </output>
      {stepButton(1)}
    </div>
  );
}

/** Under the stage: gives the turn to a person, goes back to the whole shot, and sets how close the frame sits. */
export function WhoTalkingBar() {
  const { sourceId, doc, turns, cards } = useStreetPeople();
  const sourceSec = useSourceSec();
  if (sourceId === null) return null;
  // Its room stays free, or the stage would change size whenever the cut comes to an interview without people.
  if (cards.length === 0) return <div className={styles.bar} />;
  // The first four people get a key in their hint: index 3 is `person-4`, and index 4 keeps the
  // plain title. The card active at this moment is passed along so that its button can be marked.
  const items = cardItems(cards, sourceId, activeAt(doc, turns, sourceSec)).map((item, index) => {
    const title = `${item.label} is talking from here`;
    return { ...item, title: index < PEOPLE_WITH_KEYS ? withKey(title, `person-${index + 1}`) : title };
  });
  // A picked key is looked up among the same cards that the items were built from. The `!` holds
  // only as long as `cardItems` uses the keys that `cardKey` gives.
  return (
    <div role="toolbar" aria-label="Who's talking" className={styles.bar}>
      <span className={styles.label}>Who's talking</span>
      <PersonButtons
        label="People in this interview"
        items={items}
        onPick={(key) => giveTurn(targetOf(cards.find((card) => cardKey(card) === key)!))}
      />
      <div className={styles.framing}>
        <Button
          title="The camera's whole shot, from here to the end of this turn"
          onClick={() => useStreet.getState().punchOutFrom()}
        >
          Wide
        </Button>
        {doc && <PunchStepper {...{ sourceId, doc, sourceSec }} />}
      </div>
    </div>
  );
}
