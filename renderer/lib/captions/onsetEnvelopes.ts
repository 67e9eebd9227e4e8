import { lumvex } from '../../../bridge/client.ts';
import type { OnsetEnvelope } from '../../../shared/caption/onsets.ts';
import { fileVersionOf } from '../media/fileVersionOf.ts';

const requests = new Map<string, Promise<OnsetEnvelope | null>>();

/**
 * A file's loudness in 10 ms bins. It is requested once for each version of a file; a failed request is tried again next
 * time.
 */
export async function loadOnsetEnvelope(path: string): Promise<OnsetEnvelope | null> {
  const key = `${await fileVersionOf(path)}:${path}`;
  const known = requests.get(key);
  if (known) return known;
  const request = lumvex()
    .timelineOnsetEnvelope(path)
    .then((answer) => answer && new Float32Array(answer.db))
    .catch(() => null)
    .then((envelope) => {
      if (!envelope) requests.delete(key);
      return envelope;
    });
  requests.set(key, request);
  return request;
}
