import { useAuth } from './useAuth.ts';

const FIRST_GAP_MS = 1_000;
const LONGEST_GAP_MS = 15_000;

/** Without it, whoever starts the app while the server is away stays at the sign-in screen with a good session. */
export function readUntilServerIsBack(): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const readAfter = (gapMs: number): void => {
    timer = setTimeout(() => {
      readAfter(Math.min(LONGEST_GAP_MS, gapMs * 2));
      const { loading, refresh } = useAuth.getState();
      // A read from before the new session could be refused after it began, and would end it on the page.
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
