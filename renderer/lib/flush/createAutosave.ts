import { sameSaved } from './sameSaved.ts';

interface SavedRecord<R> {
  delayMs: number;
  /** Null while there is nothing to save. */
  build(): R | null;
  write(record: R): Promise<void>;
}

/** Writes a record a moment after its last change, and only when more than the time of saving differs. */
export function createAutosave<R extends { updatedAt: string }>({ delayMs, build, write }: SavedRecord<R>) {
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
    if (!record) return;
    const content = { ...record, updatedAt: undefined };
    if (sameSaved(content, lastSent)) return;
    lastSent = content;
    const writing = write(record).catch((error: unknown) => {
      if (lastSent === content) [lastSent, isOwed] = [undefined, true];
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
      timer = setTimeout(() => void saveNow(), delayMs);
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
