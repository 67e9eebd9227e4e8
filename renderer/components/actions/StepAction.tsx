import type { ActionState } from '../../lib/runs/actionState.ts';
import { Button } from '../controls/Button.tsx';
import styles from './StepAction.module.css';

/** The priced main button. Unavailable, it stays a live button, so that its tooltip can tell why. */
export function StepAction({ action, onPress }: { action: ActionState; onPress?: () => void }) {
  const { kind, label, cost, enabled, hint } = action;
  return (
    <Button
      look={enabled ? 'main' : 'plain'}
      className={styles.action}
      data-kind={kind}
      title={hint ?? label}
      aria-disabled={!enabled || undefined}
      onClick={() => enabled && onPress?.()}
    >
      <span className={`${styles.label} num`}>{label}</span>
      {!!cost && <span className={`${styles.price} num`}> · {cost} tokens</span>}
    </Button>
  );
}
