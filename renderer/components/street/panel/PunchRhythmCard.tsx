/*
 * Shows the timing choices for the closer framing and writes them to the editor store's punch
 * rhythm. One table supplies the wording and the segments, and its keys are also the store's field
 * names, so a single component can read and set any of the three numbers.
 */
import { useEditor } from '../../../store/editor/useEditor.ts';
import { Group } from '../../controls/Group.tsx';
import { Row } from '../../controls/Row.tsx';
import { Segmented } from '../../controls/Segmented.tsx';
import { Toggle } from '../../controls/Toggle.tsx';
import styles from './StreetPanel.module.css';

const inSeconds = (ms: number) => ({ key: ms, label: `${(ms / 1000).toFixed(1)}s` });

/**
 * Segment keys are the stored values, and units follow the field name: 1200 in minShotMs is
 * labelled "1.2s", while 8 in restEverySec is already in seconds. A key that is not a punch rhythm
 * field would break the lookup in Choice.
 */
const CHOICES = {
  minShotMs: {
    label: 'Shortest shot',
    title: 'Shortest shot the cut will produce',
    segments: [600, 800, 1200].map(inSeconds),
  },
  reactionMs: {
    label: 'Reaction lasts',
    title: 'How long the frame stays wide for',
    segments: [1000, 1400, 2000].map(inSeconds),
  },
  restEverySec: {
    label: 'Breathe every',
    title: 'With one person on camera nobody can react, so the frame breathes on a timer instead',
    segments: [8, 12, 20].map((sec) => ({ key: sec, label: `${sec}s` })),
  },
};

const LET_GO = 'Let go on a reaction';

function Choice({ field }: { field: keyof typeof CHOICES }) {
  const { label, title, segments } = CHOICES[field];
  const value = useEditor((state) => state.punchRhythm[field]);
  // Passes just the changed field, as the reactions toggle does.
  const pick = (picked: number) => useEditor.getState().setPunchRhythm({ [field]: picked });
  return (
    <Row label={label} title={title}>
      <Segmented label={label} segments={segments} value={value} onPick={pick} />
    </Row>
  );
}

/** When the closer framing lets go. */
export function PunchRhythmCard() {
  // Also decides whether the reaction length is shown; hiding that row does not reset its value.
  const reactions = useEditor((state) => state.punchRhythm.reactions);
  const { setPunchRhythm } = useEditor.getState();
  return (
    <Group label="When it zooms">
      <p className={styles.note}>Changing these re-watches every interview.</p>
      <Choice field="minShotMs" />
      <Row label={LET_GO} title="Pull back to the whole shot when the other person laughs or nods">
        <Toggle label={LET_GO} on={reactions} onClick={() => setPunchRhythm({ reactions: !reactions })} />
      </Row>
      {reactions && <Choice field="reactionMs" />}
      <Choice field="restEverySec" />
    </Group>
  );
}
