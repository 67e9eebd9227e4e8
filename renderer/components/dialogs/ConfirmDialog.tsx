import { useEffect, useId, useRef } from 'react';
import { useConfirm } from '../../store/useConfirm.ts';
import { Button } from '../controls/Button.tsx';
import styles from './ConfirmDialog.module.css';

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
      if (event.key !== 'Escape') return;
      event.preventDefault();
      answer(false);
    };
    window.addEventListener('keydown', onKeyDown);
    return () => {
      window.removeEventListener('keydown', onKeyDown);
      if (before instanceof HTMLElement) before.focus();
    };
  }, [request, answer]);

  if (!request) return null;
  const { title, body, confirmLabel, cancelLabel = 'Keep it', altLabel, danger } = request;

  // Tab stays among the dialog's buttons: nothing behind it can be pressed.
  const keepFocus = (event: React.KeyboardEvent) => {
    if (event.key !== 'Tab') return;
    const buttons = [...(box.current?.querySelectorAll('button') ?? [])];
    const at = buttons.indexOf(document.activeElement as HTMLButtonElement);
    const next = (at + (event.shiftKey ? -1 : 1) + buttons.length) % buttons.length;
    event.preventDefault();
    buttons[next]?.focus();
  };

  return (
    <div
      className={styles.layer}
      onPointerDown={(event) => {
        if (event.target === event.currentTarget) answer(false);
      }}
    >
      <div
        ref={box}
        role="alertdialog"
        aria-modal="true"
        aria-labelledby={titleId}
        className={styles.box}
        onKeyDown={keepFocus}
      >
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
