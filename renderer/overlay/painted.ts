/** How long a draw waits to see its paint. */
const PRESENT_TIMEOUT_MS = 250;

const waiters = new Map<string, () => void>();

/** Decided once: not every browser tells when it has painted an element. */
let observing = false;

export function observePaint(): void {
  try {
    if (!PerformanceObserver.supportedEntryTypes.includes('element')) return;
    new PerformanceObserver((list) => {
      for (const entry of list.getEntries())
        waiters.get((entry as { identifier?: string }).identifier ?? '')?.();
    }).observe({ type: 'element' });
    observing = true;
  } catch {
    // Draws then wait for the next paint and answer that they saw none.
  }
}

export const canObservePaint = (): boolean => observing;

/** Marks the element; answers whether its paint was seen in time. */
export function paintOf(element: Element, presentId: string): Promise<boolean> {
  element.setAttribute('elementtiming', presentId);
  return new Promise((resolve) => {
    const finish = (seen: boolean) => {
      waiters.delete(presentId);
      window.clearTimeout(timer);
      resolve(seen);
    };
    const timer = window.setTimeout(() => finish(false), PRESENT_TIMEOUT_MS);
    waiters.set(presentId, () => finish(true));
  });
}

const nextFrame = (): Promise<unknown> => new Promise((resolve) => requestAnimationFrame(resolve));

/** The second frame begins only after the first one was painted. */
export async function nextPaint(): Promise<void> {
  await nextFrame();
  await nextFrame();
}
