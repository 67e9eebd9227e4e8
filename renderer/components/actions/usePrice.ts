import { useEffect, useState } from 'react';
import type { JobDescription } from '../../../shared/job/jobDescription.ts';
import { api } from '../../lib/api/api.ts';

/** A drag changes the length many times a second. */
const ASK_AFTER_MS = 250;

interface Price {
  /** Whole tokens; null while not known. */
  cost: number | null;
  failed: boolean;
  retry(): void;
}

/**
 * The backend's price of a job, asked again whenever the job differs. An answer to an earlier one is dropped. The last
 * price stays until the new one comes while both are of the same `recording`, if one is named.
 */
export function usePrice(job: JobDescription | null, recording: string | null = null): Price {
  const question = job && JSON.stringify(job);
  const [tries, setTries] = useState(0);
  const [answer, setAnswer] = useState<{ to: string; of: string | null; cost: number | null } | null>(null);
  const asked = `${tries} ${question}`;

  useEffect(() => {
    if (question === null) return;
    let isNewest = true;
    const timer = setTimeout(async () => {
      const price = await api.estimate(JSON.parse(question)).catch(() => null);
      if (isNewest) setAnswer({ to: asked, of: recording, cost: price?.totalTokens ?? null });
    }, ASK_AFTER_MS);
    return () => {
      isNewest = false;
      clearTimeout(timer);
    };
  }, [question, asked, recording]);

  const isAnswered = answer?.to === asked;
  const isShown = isAnswered || (recording !== null && answer?.of === recording);
  return {
    cost: question !== null && isShown ? (answer?.cost ?? null) : null,
    failed: isAnswered && answer.cost === null,
    retry: () => setTries((count) => count + 1),
  };
}
