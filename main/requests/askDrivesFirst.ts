import { isAbsolute } from 'node:path';
import { BRIDGE, type RequestName } from '../../bridge/table.ts';
import { isRec, isStr } from '../../shared/general/typeGuards.ts';
import { isUncPath } from '../../shared/looks/lookValidation.ts';
import type { DriveAnswers } from '../media/drives/driveWatch.ts';
import type { Asker, RequestHandlers } from './hostBridge.ts';

/** Where jobs and requests name files. */
const FILE_FIELDS = [
  ...['path', 'input', 'inputs', 'cameras', 'files', 'outputPath', 'outputDir'],
  ...['music', 'track', 'watermark', 'imageReveal', 'png'],
];

type Handler = (asker: Asker, ...args: unknown[]) => unknown;

/**
 * Lets handlers look at files only once their drives have answered: one look at a silent drive would stop the whole
 * host. Files of such a drive reach the handler under names that can't exist, so that it refuses them untouched.
 */
export function askDrivesFirst<Handlers extends Partial<RequestHandlers>>(
  handlers: Handlers,
  driveAnswers: DriveAnswers,
): Handlers {
  // Looking at a network path logs in to its host, which is up to the handler.
  const isOnDrive = (path: string) => isAbsolute(path) && !isUncPath(path);
  const reachable = async (value: unknown): Promise<unknown> => {
    if (isStr(value)) return isOnDrive(value) && !(await driveAnswers(value)) ? `\0${value}` : value;
    if (Array.isArray(value)) return Promise.all(value.map(reachable));
    if (!isRec(value)) return value;
    const named = FILE_FIELDS.filter((field) => field in value);
    const fields = await Promise.all(named.map(async (field) => [field, await reachable(value[field])]));
    return { ...value, ...Object.fromEntries(fields) };
  };
  const guarded = Object.entries(handlers as Record<string, Handler>).map(([name, handler]) => {
    const ask: Handler = async (asker, ...args) =>
      // Behind the first argument only texts name files; a transcript's thousands of words don't.
      handler(
        asker,
        ...(await Promise.all(args.map((arg, at) => (at === 0 || isStr(arg) ? reachable(arg) : arg)))),
      );
    return [name, BRIDGE[name as RequestName].looksAtFiles ? ask : handler];
  });
  return Object.fromEntries(guarded);
}
