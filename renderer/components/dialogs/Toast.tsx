import { runToastAction, useToast } from '../../store/shell/toast.ts';
import { Button } from '../controls/Button.tsx';
import styles from './Toast.module.css';

/** The page's one short message. */
export function Toast() {
  const message = useToast();
  if (!message) return null;
  const { id, text, tone, action } = message;
  return (
    // A new message is a new element, so that it enters anew.
    <div key={id} role="status" className={tone === 'warn' ? `${styles.toast} ${styles.warn}` : styles.toast}>
      <span>{text}</span>
      {action && (
        <Button look="link" className={styles.action} onClick={runToastAction}>
          {action.label}
        </Button>
      )}
    </div>
  );
}
