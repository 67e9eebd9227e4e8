import { useAuth } from './useAuth.ts';

const FIRST_GAP_MS = 1_000;
const LONGEST_GAP_MS = 15_000;

/**
 * Retries until the server answers; otherwise a user who starts the app during an outage stays at the sign-in screen
 * despite a valid session.
 */
export function readUntilServerIsBack(): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const readAfter = (gapMs: number): void => {
    timer = setTimeout(() => {
      readAfter(Math.min(LONGEST_GAP_MS, gapMs * 2));
      const { loading, refresh } = useAuth.getState();
      // A read that started before the new session could be refused afterwards and sign the user out.
      if (!loading) void refresh();
    }, gapMs);
  };
  const unsubscribe = useAuth.subscribe(({ trouble }, before) => {
    if (!trouble) clearTimeout(timer);
    else if (!before.trouble) readAfter(FIRST_GAP_MS);
  });
  return () => {
    clearTimeout(timer);
    unsubscribe();
  };
}
