import { lumvex } from '../../../bridge/client.ts';
import type { OnsetEnvelope } from '../../../shared/caption/onsets.ts';
import { fileVersionOf, replacedFiles } from '../media/fileVersionOf.ts';

const requests = new Map<string, Promise<OnsetEnvelope | null>>();
replacedFiles.subscribe((path) => requests.delete(path));

/** A file's loudness in 10 ms bins, requested once. A failed request is tried again next time. */
export async function loadOnsetEnvelope(path: string): Promise<OnsetEnvelope | null> {
  await fileVersionOf(path);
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
