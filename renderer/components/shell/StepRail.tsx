import { useState } from 'react';
import {
  FIRST_EDIT_VARIANT,
  isEditVariant,
  modeForStep,
  stepForMode,
  visibleSteps,
} from '../../lib/modes/steps.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { useScreen } from '../../store/shell/useScreen.ts';
import { Segmented } from '../controls/Segmented.tsx';
import styles from './StepRail.module.css';

/** Switches between the modes; Edit leads back to one clip or the folder, whichever was last. */
export function StepRail() {
  const mode = useEditor((state) => state.mode);
  const setMode = useEditor((state) => state.setMode);
  const [lastEditVariant, remember] = useState(FIRST_EDIT_VARIANT);
  if (isEditVariant(mode) && mode !== lastEditVariant) remember(mode);

  const segments = visibleSteps().map(({ id, label, job, beta }) => ({
    key: id,
    hint: job,
    label: beta ? (
      <>
        {label}{' '}
        <span className={styles.beta} title="Still being tested on real shoots">
          Beta
        </span>
      </>
    ) : (
      label
    ),
  }));
  return (
    <Segmented
      label="Mode"
      segments={segments}
      value={stepForMode(mode)}
      onPick={(step) => {
        setMode(modeForStep(step, lastEditVariant));
        // From another screen nothing would be seen to change.
        useScreen.getState().show('editor');
      }}
    />
  );
}
