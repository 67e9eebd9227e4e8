/*
 * Gathers the framing controls in one fold whose open state is remembered under its own key. The
 * values live in two stores: the zoom amount and speaker tracking come from the editor, while
 * whether the frame follows the turns comes from the street store. Controls write straight to
 * their store, so the fold holds no draft values and has nothing to save when it closes.
 */
import { PUNCH_LEVELS } from '../../../lib/framing/punchLevels.ts';
import { useEditor } from '../../../store/editor/useEditor.ts';
import { FOLD, useFold } from '../../../store/shell/rememberedFlags.ts';
import { useStreet } from '../../../store/street/useStreet.ts';
import { Button } from '../../controls/Button.tsx';
import { Fold } from '../../controls/Fold.tsx';
import { Group } from '../../controls/Group.tsx';
import { Row } from '../../controls/Row.tsx';
import { Segmented } from '../../controls/Segmented.tsx';
import { Toggle } from '../../controls/Toggle.tsx';
import { PeopleCountControl, TrackingModeControl } from '../../style/FramingControls.tsx';
import { PunchRhythmCard } from './PunchRhythmCard.tsx';
import styles from './StreetPanel.module.css';

/**
 * Used both as the group's visible heading and as the label of the segmented control, so the two
 * cannot drift apart.
 */
const PUNCH_HEADING = "Zoom on whoever's talking";
const FOLLOWS = "Framing follows who's talking";

/**
 * The setter is handed over as it is, so the keys of PUNCH_LEVELS must be valid punch amounts.
 */
function PunchAmountControl() {
  const punchAmount = useEditor((state) => state.punchAmount);
  return (
    <Group
      label={PUNCH_HEADING}
      title="Sized to the face of whoever is talking. Free to change — nothing is re-analysed."
    >
      <Segmented
        fill
        label={PUNCH_HEADING}
        segments={PUNCH_LEVELS}
        value={punchAmount}
        onPick={useEditor.getState().setPunchAmount}
      />
    </Group>
  );
}

/** Everything that decides how the interviews are framed. */
export function StreetFramingSettings() {
  const [open, setOpen] = useFold(FOLD.streetFraming);
  // While this is off, the tracking mode control is left out; the people count and the rhythm card
  // stay.
  const speakerTracking = useEditor((state) => state.speakerTracking);
  // The toggle flips just this flag. Moving the frame for the turns that exist already is a
  // separate action, behind the link button below it.
  const follows = useStreet((state) => state.framingFollowsTurns);
  // Actions are read without subscribing, so they cause no renders. The button wraps frameAllTurns
  // in an arrow function, which keeps the click event from arriving as an argument.
  const { setFramingFollowsTurns, frameAllTurns } = useStreet.getState();
  return (
    <Fold label="Framing settings" open={open} onToggle={setOpen}>
      <PunchAmountControl />
      {speakerTracking && <TrackingModeControl />}
      <div
        className={styles.stack}
        title="Auto finds however many are on camera. Cap it only when someone walking past keeps stealing the frame."
      >
        <PeopleCountControl />
        <p className={styles.note}>Changing this re-analyses</p>
      </div>
      <PunchRhythmCard />
      <div className={styles.stack}>
        <Row label={FOLLOWS} title="When on, choosing who is talking also moves the frame to them">
          <Toggle label={FOLLOWS} on={follows} onClick={() => setFramingFollowsTurns(!follows)} />
        </Row>
        <Button
          look="link"
          className={styles.link}
          title="Move the frame to whoever is talking, everywhere, in every interview. One undo takes it all back"
          onClick={() => frameAllTurns()}
        >
          Frame everyone who talks
        </Button>
      </div>
    </Fold>
  );
}
