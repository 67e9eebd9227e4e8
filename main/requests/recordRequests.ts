import { readFile } from 'node:fs/promises';
import { resolve } from 'node:path';
import type { ClipsAnalysis } from '../../shared/records/renderJob.ts';
import { isSafeLocalInput, isWithin } from '../paths/guards.ts';
import { contentHash } from '../projects/contentHash.ts';
import type { RequestHandlers } from './hostBridge.ts';
import type { HostServices } from './services.ts';

/** A record below the temporary folder; the folder itself is none. */
const isAnalysisPath = (path: unknown, temporary: string): path is string =>
  typeof path === 'string' &&
  path !== '' &&
  resolve(path) !== resolve(temporary) &&
  isWithin(temporary, path) &&
  resolve(path).endsWith('.json');

export function recordRequests({ app }: Pick<HostServices, 'app'>) {
  return {
    async clipsHash(_, path) {
      if (!isSafeLocalInput(path)) throw new Error('hash path not permitted');
      return contentHash(path);
    },
    async clipsReadAnalysis(_, path) {
      if (!isAnalysisPath(path, app.path('temp'))) throw new Error('analysis path not permitted');
      return JSON.parse(await readFile(resolve(path), 'utf8')) as ClipsAnalysis;
    },
  } satisfies Partial<RequestHandlers>;
}
