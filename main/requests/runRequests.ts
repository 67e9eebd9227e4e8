import type { RequestHandlers } from './hostBridge.ts';
import type { HostServices } from './services.ts';

/** What the page may call a follow run or a face scan. */
const TOKEN = /^[A-Za-z0-9_-]{1,64}$/;
const isToken = (value: unknown): value is string => typeof value === 'string' && TOKEN.test(value);

export function runRequests({ runs }: Pick<HostServices, 'runs'>) {
  return {
    cancelRender(_, runId) {
      if (typeof runId === 'string') runs.cancelRender(runId);
    },
    cancelFollow(_, token) {
      if (isToken(token)) runs.cancelRender(`street-follow-${token}`);
    },
    cancelFaceScan(_, token) {
      if (isToken(token)) runs.cancelRender(`street-facescan-${token}`);
    },
  } satisfies Partial<RequestHandlers>;
}
