import type { ReactNode } from 'react';
import type { ActionState } from '../../lib/runs/actionState.ts';
import styles from './ActionBar.module.css';
import { StepAction } from './StepAction.tsx';

interface ActionBarProps {
  /** A length or a count; it gives way first in a narrow window. */
  estimate?: string | null;
  action: ActionState;
  onPress(): void;
  /** The mode's other buttons, before the main one. */
  children?: ReactNode;
}

/** The frame of every mode's part of the title bar. */
export const ActionBar = ({ estimate, action, onPress, children }: ActionBarProps) => (
  <div className={styles.bar}>
    {estimate && <span className={`${styles.estimate} num`}>{estimate}</span>}
    {children}
    <StepAction action={action} onPress={onPress} />
  </div>
);
