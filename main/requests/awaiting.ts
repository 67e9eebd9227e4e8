import type { RequestHandlers } from './hostBridge.ts';

const fails = (message: string) => (): never => {
  throw new Error(message);
};

/**
 * Members whose service isn't built yet. Each answers as it will when its service can't do the work, so the page
 * never takes silence for success. A topic that lands takes its members out of here; in the end the file goes.
 */
export function awaiting() {
  return {
    // Street records
    streetLoadProject: () => null,
    streetSaveProject: fails('invalid street project hash'),
  } satisfies Partial<RequestHandlers>;
}
