import { useEffect, useId, useRef } from 'react';
import { useConfirm } from '../../store/shell/useConfirm.ts';
import { Button } from '../controls/Button.tsx';
import styles from './ConfirmDialog.module.css';

/** Tab stays among the dialog's buttons, also after a click on its text: nothing behind it can be pressed. */
function focusNextButton(box: HTMLElement | null, step: 1 | -1): void {
  const buttons = [...(box?.querySelectorAll('button') ?? [])];
  const at = buttons.indexOf(document.activeElement as HTMLButtonElement);
  buttons.at(at < 0 ? Math.min(0, step) : (at + step) % buttons.length)?.focus();
}

/** The page's one open question. */
export function ConfirmDialog() {
  const request = useConfirm((state) => state.req);
  const answer = useConfirm((state) => state.answer);
  const box = useRef<HTMLDivElement>(null);
  const titleId = useId();

  useEffect(() => {
    if (!request) return;
    const before = document.activeElement;
    box.current?.querySelector('button')?.focus();
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key === 'Escape') answer(false);
      else if (event.key === 'Tab') focusNextButton(box.current, event.shiftKey ? -1 : 1);
      else return;
      event.preventDefault();
    };
    window.addEventListener('keydown', onKeyDown);
    return () => {
      window.removeEventListener('keydown', onKeyDown);
      if (before instanceof HTMLElement) before.focus();
    };
  }, [request, answer]);

  if (!request) return null;
  const { title, body, confirmLabel, cancelLabel = 'Keep it', altLabel, danger } = request;

  return (
    <div
      className={styles.layer}
      onPointerDown={(event) => {
        if (event.target === event.currentTarget) answer(false);
      }}
    >
      <div ref={box} role="alertdialog" aria-modal="true" aria-labelledby={titleId} className={styles.box}>
        <h2 id={titleId}>{title}</h2>
        {body && <p>{body}</p>}
        <div className={styles.buttons}>
          <Button onClick={() => answer(false)}>{cancelLabel}</Button>
          {altLabel && <Button onClick={() => answer('alt')}>{altLabel}</Button>}
          <Button look={danger ? 'danger' : 'main'} onClick={() => answer(true)}>
            {confirmLabel}
          </Button>
        </div>
      </div>
    </div>
  );
}
