/*
 * Runs caption previews that can be stopped in two ways: a cancel by run id aborts every preview
 * of that file, and a page that goes away aborts only its own. Each call enters its controller
 * before the work begins and leaves when it settles, whatever the outcome.
 */
import { isStr } from '../../shared/general/typeGuards.ts';
import { previewRunId } from '../../shared/records/preview.ts';
import type { RequestHandlers } from './hostBridge.ts';
import type { HostServices } from './services.ts';
import { whilePageStays } from './whilePageStays.ts';

export function previewRequests({
  captionPreviews,
  media,
  runs,
}: Pick<HostServices, 'captionPreviews' | 'media' | 'runs'>) {
  /** Who waits, by run id: one cancel stops all previews of a file. */
  const waits = new Map<string, Set<AbortController>>();

  const enter = (runId: string, wait: AbortController): void => {
    const others = waits.get(runId) ?? new Set();
    waits.set(runId, others.add(wait));
    // The hook holds the set itself, so controllers that join later are aborted too.
    runs.cancelHooks.set(runId, () => {
      for (const each of others) each.abort();
    });
  };
  const leave = (runId: string, wait: AbortController): void => {
    const others = waits.get(runId);
    others?.delete(wait);
    // While others wait for the same file the hook must stay; the last one to leave removes it.
    if (others?.size) return;
    waits.delete(runId);
    runs.cancelHooks.delete(runId);
  };

  return {
    async previewCaptions({ window, send }, path, durationSec, language, trim, options) {
      const runId = previewRunId(String(path));
      const wait = new AbortController();
      enter(runId, wait);
      const preview = async () => {
        // A drive that does not answer ends the request with null before the preview touches the
        // file.
        if (isStr(path) && !(await media.driveAnswers(path))) return null;
        return captionPreviews.preview(path, durationSec, language, trim, options, {
          signal: wait.signal,
          onProgress: (progress) => void send('onStreetProgress', progress),
        });
      };
      return whilePageStays(window, () => wait.abort(), preview).finally(() => leave(runId, wait));
    },
  } satisfies Partial<RequestHandlers>;
}
