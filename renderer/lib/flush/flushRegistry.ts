import { lumvex } from '../../../bridge/client.ts';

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

/** Answers the host when it asks for pending saves. */
export const installFlushBridge = (): (() => void) =>
  lumvex().onProjectFlush((id) => void flushAll().then(() => lumvex().projectFlushed(id)));
