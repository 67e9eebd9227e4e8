import { useReframe } from './useReframe.ts';

const endOfRequest = (key: string): Promise<void> =>
  new Promise((resolve) => {
    const isLoading = (): boolean => useReframe.getState().byClip[key]?.status === 'loading';
    if (!isLoading()) return resolve();
    const stop = useReframe.subscribe(() => {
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
  await endOfRequest(key);
  await ask();
}
