import type { usePreview } from './usePreview.ts';
import { useReframe } from './useReframe.ts';

/** Waits while a clip's preview is being made; returns at once where none is. */
export const previewEnded = (previews: typeof usePreview | typeof useReframe, key: string): Promise<void> =>
  new Promise((resolve) => {
    const isLoading = (): boolean => previews.getState().byClip[key]?.status === 'loading';
    if (!isLoading()) return resolve();
    const stop = previews.subscribe(() => {
      if (isLoading()) return;
      stop();
      resolve();
    });
  });

/**
 * Waits until a framing is there or can't be made. `ask` asks for it in the background; where somebody has asked before,
 * it returns at once. The second time it makes up for a request that was dropped because the user went to another clip.
 */
export async function framingLanded(key: string, ask: () => Promise<void>): Promise<void> {
  await ask();
  await previewEnded(useReframe, key);
  await ask();
}
