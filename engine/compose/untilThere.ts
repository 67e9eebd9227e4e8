import { existsSync } from 'node:fs';
import { setTimeout as wait } from 'node:timers/promises';

const LOOK_MS = 20;

/** Waits for a file that somebody is still making and will put there whole. */
export async function untilThere(path: string, signal: AbortSignal): Promise<void> {
  while (!existsSync(path)) await wait(LOOK_MS, undefined, { signal });
}
