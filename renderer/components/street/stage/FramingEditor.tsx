/*
 * Shows the editable framing boxes over the street picture, and the button that opens and closes
 * them. Both work on the store's `framingOpen`: the button flips it and Escape turns it off. The
 * interview under the playhead decides which layout is edited, and without a layout entry there
 * are no boxes. Adding a person is armed by a flag in the store, which `disarm` clears once it is
 * used.
 */
import { useEffect } from 'react';
import { streetLayoutKey } from '../../../lib/framing/layoutKeys.ts';
import { isTypingTarget } from '../../../lib/keys/ignoredKeys.ts';
import { modalHoldsKeys } from '../../../lib/keys/modalKeys.ts';
import { withKey } from '../../../lib/keys/shortcutLabels.ts';
import { masterToSource } from '../../../lib/street/cut/assemble.ts';
import { clickAt } from '../../../lib/street/framing/addedPeople.ts';
import { frameCellTheme } from '../../../lib/street/people/themes.ts';
import { UNDO_LABEL } from '../../../lib/undo/undoLabels.ts';
import { useEditor } from '../../../store/editor/useEditor.ts';
import { modalsOpen } from '../../../store/shell/modalsOpen.ts';
import { HINT } from '../../../store/shell/rememberedFlags.ts';
import { useVideoEl } from '../../../store/stage/useVideoEl.ts';
import { piecesOf } from '../../../store/street/streetState.ts';
import { useStreet } from '../../../store/street/useStreet.ts';
import {
  useSourceId,
  useSourceSec,
  useStreetFraming,
  useStreetPeople,
} from '../../../store/street/useStreetPeople.ts';
import { IconPencil } from '../../controls/Icons.tsx';
import { LayoutBoxes } from '../../framing/LayoutBoxes.tsx';
import { openMasterFace } from '../master/AddFaceRow.tsx';
import styles from './StreetStage.module.css';

const street = useStreet.getState;
/**
 * Asks the store directly, so a caller gets the time of this moment and not of the last render. It
 * falls back to 0 when the playhead is on no piece, as in an empty cut.
 */
const sourceSecNow = (): number => masterToSource(piecesOf(street()), street().playhead)?.sourceSec ?? 0;
const disarm = (): void => street().armAddFace(false);

const LABELS = {
  twoPeople: 'Two people',
  reset: 'Back to auto',
  resetTitle: 'Throw away what you changed by hand and follow whoever is talking again',
};
const UNDO_LABELS = {
  add: UNDO_LABEL.framingPersonAdd,
  remove: UNDO_LABEL.framingPersonRemove,
  swap: UNDO_LABEL.framingPersonSwap,
};

/**
 * Returns its own cleanup, so it can be handed to `useEffect` as it is.
 */
function closeOnEscape(): () => void {
  const onKey = (event: KeyboardEvent): void => {
    // Escape is left to others when a handler has already taken it, when the user is typing, or
    // when a modal holds the keys. Otherwise one press could close a dialog and the framing
    // together.
    const isTaken = event.defaultPrevented || isTypingTarget(event.target) || modalHoldsKeys(modalsOpen());
    if (event.key === 'Escape' && !isTaken) street().setFramingOpen(false);
  };
  window.addEventListener('keydown', onKey);
  return () => window.removeEventListener('keydown', onKey);
}

/** The framing boxes over the whole picture of the interview under the playhead. */
export function FramingEditor() {
  const { sourceId, cards } = useStreetPeople();
  const entry = useStreetFraming(sourceId);
  const video = useVideoEl('street');
  const sourceSec = useSourceSec();
  const armed = useStreet((state) => state.addFaceArmed);
  // Opening the boxes lets go of whatever the editor had selected on the stage.
  useEffect(() => useEditor.getState().selectStage(null), []);
  useEffect(closeOnEscape, []);
  // The hooks all stand above this return, because their order must stay the same from render to
  // render.
  if (sourceId === null || !entry) return null;
  // The source id serves as the key of the boxes, so they are mounted afresh when the playhead
  // enters another interview and no half-done state carries over.
  const { doc, draft } = entry;
  return (
    <div className={styles.boxes}>
      <LayoutBoxes
        key={sourceId}
        video={video}
        layoutKey={streetLayoutKey(sourceId)}
        playhead={sourceSec}
        getPlayhead={sourceSecNow}
        hintKey={HINT.streetFraming}
        hintText="Drag the box to move what the video shows; drag its corner to change how close it sits."
        themeFor={(track) => frameCellTheme('single', track, cards)}
        hideSwitch
        followToggle
        labels={LABELS}
        undoLabels={UNDO_LABELS}
        showReset={entry.handEdited}
        onReset={() => street().resetFraming(sourceId)}
        addArmed={armed}
        onArmConsumed={disarm}
        onAddPersonAt={(at) =>
          openMasterFace(sourceId, clickAt(doc, at.x, at.y, at.t), cards, at, doc, draft)
        }
      />
    </div>
  );
}

export function EditFrameButton() {
  const sourceId = useSourceId();
  const entry = useStreetFraming(sourceId);
  const editing = useStreet((state) => state.framingOpen);
  // Counts this interview's segments in the timeline: for A, B, A the count for A is 2, and the
  // hint on "Done" then warns that one framing covers both uses.
  const isReused = useStreet(
    ({ timeline }) => timeline.filter((segment) => segment.sourceId === sourceId).length > 1,
  );
  const doneHint = isReused
    ? 'This interview is used more than once in the cut. One framing covers every use of it.'
    : 'Back to the finished frame (Esc)';
  const editHint = entry
    ? withKey('Move and resize what this interview shows — or double-click the video', 'frame-edit')
    : 'The framing is still being worked out';
  // Only opening needs a layout entry. While editing, the button stays enabled even if the
  // playhead has moved to an interview without one, so the mode can be left.
  return (
    <button
      type="button"
      className={styles.edit}
      title={editing ? doneHint : editHint}
      disabled={!editing && !entry}
      onClick={() => street().setFramingOpen(!editing)}
    >
      {!editing && <IconPencil size={12} />}
      {editing ? 'Done' : 'Edit frame'}
      {!editing && entry?.handEdited && <i role="img" aria-label="edited by hand" />}
    </button>
  );
}
