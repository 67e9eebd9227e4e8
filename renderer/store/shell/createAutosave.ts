import { isDiskFull } from '../../../shared/errors/diskFull.ts';
import { sameSaved } from '../../lib/flush/sameSaved.ts';
import { createStandingToast } from './toast.ts';

const SAVE_DELAY_MS = 400;

interface SavedRecord<R> {
  /** As in "your latest changes to these clips". */
  what: string;
  /** Null while there is nothing to save. */
  build(): R | null;
  write(record: R): Promise<void>;
}

export const unsavedText = (what: string, error: unknown): string =>
  isDiskFull(String(error))
    ? `The disk is full, so your latest changes to ${what} aren’t saved. Free some space.`
    : `Your latest changes to ${what} couldn't be saved.`;

/**
 * Writes the only copy of work that is in no project, a moment after its last change and only when more than the time of
 * saving differs. Tells for as long as that fails.
 */
export function createAutosave<R extends { updatedAt: string }>({ what, build, write }: SavedRecord<R>) {
  const failure = createStandingToast();
  let timer: ReturnType<typeof setTimeout> | null = null;
  /** A change waits, or its write failed. */
  let isOwed = false;
  let lastSent: unknown;
  let inFlight: Promise<unknown> = Promise.resolve();

  function stopTimer(): void {
    if (timer !== null) clearTimeout(timer);
    timer = null;
  }

  async function saveNow(): Promise<void> {
    stopTimer();
    isOwed = false;
    const record = build();
    if (!record) return failure.takeBack();
    const content = { ...record, updatedAt: undefined };
    if (sameSaved(content, lastSent)) return;
    lastSent = content;
    const writing = write(record).then(failure.takeBack, (error: unknown) => {
      if (lastSent === content) [lastSent, isOwed] = [undefined, true];
      failure.tell(unsavedText(what, error));
      throw error;
    });
    inFlight = Promise.allSettled([inFlight, writing]);
    await writing;
  }

  return {
    schedule(): void {
      stopTimer();
      isOwed = true;
      // A failure reaches the page's log as an unhandled one.
      timer = setTimeout(() => void saveNow(), SAVE_DELAY_MS);
    },
    /** Never fails. The record is built before this returns, so the store may be emptied right after the call. */
    async flush(): Promise<void> {
      if (isOwed) saveNow().catch(() => {});
      await inFlight;
    },
    isSaved: (): boolean => !isOwed,
    /** Drops a waiting change; the next save writes whatever it holds. */
    forget(): void {
      stopTimer();
      [lastSent, isOwed] = [undefined, false];
    },
  };
}
