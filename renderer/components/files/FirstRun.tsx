import { HINT, markHintSeen, useHint } from '../../store/shell/rememberedFlags.ts';
import { Button } from '../controls/Button.tsx';
import styles from './FirstRun.module.css';

/** Where a new user begins, on every empty screen until it is dismissed. */
export function FirstRun() {
  if (!useHint(HINT.whereToStart)) return null;
  return (
    <p className={styles.hint}>
      <span>
        New here? Start in <b>Clips</b>: drop one long recording and it finds the short clips in it.
      </span>
      <Button look="link" onClick={() => markHintSeen(HINT.whereToStart)}>
        Got it
      </Button>
    </p>
  );
}
