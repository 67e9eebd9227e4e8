import { lumvex } from '../../../bridge/client.ts';
import type { OnsetEnvelope } from '../../../shared/caption/onsets.ts';

const requests = new Map<string, Promise<OnsetEnvelope | null>>();

/** A file's loudness in 10 ms bins. It is requested once per file; a failed request is tried again next time. */
export function loadOnsetEnvelope(path: string): Promise<OnsetEnvelope | null> {
  const known = requests.get(path);
  if (known) return known;
  const request = lumvex()
    .timelineOnsetEnvelope(path)
    .then((answer) => answer && new Float32Array(answer.db))
    .catch(() => null)
    .then((envelope) => {
      if (!envelope) requests.delete(path);
      return envelope;
    });
  requests.set(path, request);
  return request;
}
