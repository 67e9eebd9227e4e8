import { useEffect, useRef } from 'react';
import { shouldIgnoreKey } from '../../lib/keys/ignoredKeys.ts';
import { installInputModality, lastInput } from '../../lib/keys/inputModality.ts';

type KeyHandler = (event: KeyboardEvent) => void;

/** Listens to the window's keys while a handler is given; text fields and focused controls keep theirs. */
export function useWindowKeys(handler: KeyHandler | null): void {
  const latest = useRef(handler);
  latest.current = handler;
  const listening = handler !== null;

  useEffect(() => {
    if (!listening) return;
    const onKeyDown = (event: KeyboardEvent) => {
      if (!shouldIgnoreKey(event, lastInput() === 'keyboard')) latest.current?.(event);
    };
    const uninstall = installInputModality(window);
    window.addEventListener('keydown', onKeyDown);
    return () => {
      uninstall();
      window.removeEventListener('keydown', onKeyDown);
    };
  }, [listening]);
}
