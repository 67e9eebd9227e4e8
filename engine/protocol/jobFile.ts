import { readFile } from 'node:fs/promises';
import type { ApiBlock } from '../../shared/records/renderJob.ts';
import { PassError } from './pass.ts';

export interface JobFile {
  /** The record with its words back in place and without its api block, so that no pass can let the credential out. */
  job: Record<string, unknown>;
  api: ApiBlock | null;
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const text = (value: unknown): string => (typeof value === 'string' ? value : '');

export async function readJobFile(path: string, sessionToken: string): Promise<JobFile> {
  const read = async (file: string): Promise<unknown> => JSON.parse(await readFile(file, 'utf8'));
  const record = await read(path).catch((error: unknown) => {
    throw new PassError('probe', 'the job of this run could not be read', { cause: error });
  });
  if (!isRecord(record)) throw new PassError('probe', 'the job of this run could not be read');
  const { api, wordsPath, ...job } = record;
  if (typeof wordsPath === 'string') {
    job.words = await read(wordsPath).catch((error: unknown) => {
      throw new PassError('probe', 'the transcript of this run could not be read', { cause: error });
    });
  }
  const block = isRecord(api)
    ? {
        baseUrl: text(api.baseUrl),
        sessionToken: text(api.sessionToken) || sessionToken,
        jobId: text(api.jobId),
      }
    : null;
  return { job, api: block };
}
