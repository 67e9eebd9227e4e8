import { BoundedMap } from '../../../shared/general/boundedMap.ts';
import type { Cues } from '../../../shared/records/speech.ts';
import { api } from '../api/api.ts';
import { type AiWord, cuesKey } from './aiWords.ts';
import { sanitizeCues } from './sanitizeCues.ts';

const AI_TIMEOUT_MS = 15_000;
const CACHE_MAX = 200;

/** Answers of this page's life. */
const cache = new BoundedMap<string, Cues>(CACHE_MAX);

/** Asks the service for false starts and moments; null when it doesn't answer in time. */
export async function fetchCues(words: readonly AiWord[], language: string): Promise<Cues | null> {
  if (words.length === 0) return { falseStarts: [], moments: [] };
  const key = cuesKey(words, language);
  const known = cache.get(key);
  if (known) return known;

  let timer: ReturnType<typeof setTimeout> | undefined;
  const tooLate = new Promise<null>((resolve) => {
    timer = setTimeout(resolve, AI_TIMEOUT_MS, null);
  });
  const asked = api.autoEdit({ words: [...words], language }).then(
    (answer) => ({ answer }),
    () => null,
  );
  const reply = await Promise.race([asked, tooLate]);
  clearTimeout(timer);
  if (!reply) return null;

  const cues = sanitizeCues(reply.answer, words);
  cache.set(key, cues);
  return cues;
}
