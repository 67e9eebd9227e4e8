import { setTimeout as pause } from 'node:timers/promises';

/** Gives up silently when the time is over: the caller looks again and decides. */
export async function waitWhile(holds: () => boolean | Promise<boolean>, limitMs: number): Promise<void> {
  for (const end = Date.now() + limitMs; Date.now() < end && (await holds()); ) await pause(100);
}
