import type { DesktopWindow } from '../../desktop/types.ts';

/** Does the work. `leave` is called when its page closes or reloads before the end: nobody takes the answer any more. */
export async function whilePageStays<T>(
  window: Pick<DesktopWindow, 'on'>,
  leave: () => void,
  work: () => Promise<T>,
): Promise<T> {
  const stops = (['closed', 'page-gone', 'load-start'] as const).map((event) => window.on(event, leave));
  try {
    return await work();
  } finally {
    for (const stop of stops) stop();
  }
}
