/*
 * Puts the pending request of the confirm store on screen and sends one of three answers back to
 * it: true, false or 'alt'. Closing the dialog counts as false, just like the cancel button.
 */
import { useConfirm } from '../../store/shell/useConfirm.ts';
import { Button } from '../controls/Button.tsx';
import { Dialog } from '../controls/Dialog.tsx';
import styles from './ConfirmDialog.module.css';

/** The page's one open question. */
export function ConfirmDialog() {
  const request = useConfirm((state) => state.req);
  const answer = useConfirm((state) => state.answer);
  if (!request) return null;
  // Only an undefined cancelLabel falls back to the default. A request without altLabel gets two
  // buttons, and one without a body gets no paragraph.
  const { title, body, confirmLabel, cancelLabel = 'Keep it', altLabel, danger } = request;

  return (
    <Dialog
      // A new question starts with the focus on the harmless answer again.
      key={title}
      title={title}
      role="alertdialog"
      onClose={() => answer(false)}
      footer={
        <>
          <Button onClick={() => answer(false)}>{cancelLabel}</Button>
          {altLabel && <Button onClick={() => answer('alt')}>{altLabel}</Button>}
          <Button look={danger ? 'danger' : 'main'} onClick={() => answer(true)}>
            {confirmLabel}
          </Button>
        </>
      }
    >
      {body && <p className={styles.body}>{body}</p>}
    </Dialog>
  );
}
