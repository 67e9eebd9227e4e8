/*
 * Reads a run's job record, puts its transcript back in and parts the credential from it. The
 * passes get `job`, where any `api.sessionToken` is blank; the token itself travels only in the
 * separate `api`.
 */
import { readFile } from 'node:fs/promises';
import { isRec, isStr } from '../../shared/general/typeGuards.ts';
import type { ApiBlock } from '../../shared/records/renderJob.ts';
import { PassError } from './pass.ts';

interface JobFile {
  /** The job with its words put back in, and without the credential, so that no pass can leak it. */
  job: Record<string, unknown>;
  api: ApiBlock | null;
}

const text = (value: unknown): string => (isStr(value) ? value : '');

export async function readJobFile(path: string, sessionToken: string): Promise<JobFile> {
  const read = async (file: string): Promise<unknown> => JSON.parse(await readFile(file, 'utf8'));
  // A missing file and broken JSON both end here, as reading and parsing share one promise.
  const record = await read(path).catch((error: unknown) => {
    throw new PassError('probe', 'the job of this run could not be read', { cause: error });
  });
  if (!isRec(record)) throw new PassError('probe', 'the job of this run could not be read');
  const { api, wordsPath, ...job } = record;
  if (isStr(wordsPath)) {
    job.words = await read(wordsPath).catch((error: unknown) => {
      throw new PassError('probe', 'the transcript of this run could not be read', { cause: error });
    });
  }
  if (!isRec(api)) return { job, api: null };
  // Only these two fields are carried over; one that isn't a string becomes empty.
  const block = { baseUrl: text(api.baseUrl), jobId: text(api.jobId) };
  // An empty token in the file also gives way to the argument.
  return {
    job: { ...job, api: { ...block, sessionToken: '' } },
    api: { ...block, sessionToken: text(api.sessionToken) || sessionToken },
  };
}
