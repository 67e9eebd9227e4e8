import { hostExtras, lumvex } from '../../../bridge/client.ts';
import { bounded } from '../../../shared/general/bounded.ts';

type Flush = () => Promise<unknown> | unknown;

/** What still has to be written before the window closes, by owner. */
const flushers = new Map<string, Flush>();

/** Returns a function that unregisters this flusher, but not a later one of the same name. */
export function registerFlush(name: string, flush: Flush): () => void {
  flushers.set(name, flush);
  return () => {
    if (flushers.get(name) === flush) flushers.delete(name);
  };
}

/** Writes everything pending; one owner's failure doesn't keep the others from writing. */
export async function flushAll(): Promise<void> {
  await Promise.allSettled([...flushers.values()].map(async (flush) => flush()));
}

/** A drive that has to wake up takes seconds; asked sooner, its changes would pass for lost. */
const SAVE_PATIENCE_MS = 10_000;
const SHORT_PATIENCE_MS = 1000;

/** Before a question about what isn't saved. */
export const flushPatiently = (): Promise<void> => bounded(flushAll(), SAVE_PATIENCE_MS, undefined);
/** After it: what came by itself while the question was open. */
export const flushBriefly = (): Promise<void> => bounded(flushAll(), SHORT_PATIENCE_MS, undefined);

/**
 * Answers the host when it asks for pending saves. `askFirst` is called when somebody closes the window: it asks whether
 * that may be, and answers null when there is nothing to ask.
 */
export const installFlushBridge = (askFirst: () => Promise<boolean> | null): (() => void) =>
  lumvex().onProjectFlush(async (id, mayAsk) => {
    if (!mayAsk) {
      await flushAll();
      return lumvex().projectFlushed(id);
    }
    let isKept = false;
    const keep = () => {
      isKept = true;
      hostExtras().keepWindow(id);
    };
    // Else the host closes the window during a slow save.
    const slow = setTimeout(keep, SHORT_PATIENCE_MS);
    await flushPatiently();
    clearTimeout(slow);
    const answer = askFirst();
    if (answer) {
      keep();
      if (!(await answer)) return;
      await flushBriefly();
    }
    if (isKept) hostExtras().closeWindow();
    else lumvex().projectFlushed(id);
  });
