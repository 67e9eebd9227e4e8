import { createChanges } from '../../../shared/general/changes.ts';

const changes = createChanges();
let isInstalled = false;

/** A query matches one ratio only, so each change needs a new query. */
function watchPixelRatio(): void {
  const onChange = () => {
    watchPixelRatio();
    changes.notify();
  };
  matchMedia(`(resolution: ${devicePixelRatio}dppx)`).addEventListener('change', onChange, { once: true });
}

/** Watches what makes a painted canvas stale: the pixel ratio, the colour scheme and the page's theme. */
export function installEnvWatcher(): void {
  if (isInstalled) return;
  isInstalled = true;
  watchPixelRatio();
  matchMedia('(prefers-color-scheme: dark)').addEventListener('change', () => changes.notify());
  new MutationObserver(() => changes.notify()).observe(document.documentElement, {
    attributeFilter: ['class', 'style', 'data-theme'],
  });
}

export const subscribeEnv = changes.subscribe;
