/*
 * Runs a section's async work and turns its outcome into one status line. Each attempt first
 * clears the last message.
 */
import { useState } from 'react';
import { serverTrouble, triesUsedUp } from '../../lib/account/serverTrouble.ts';
import type { Status } from '../controls/StatusLine.tsx';

/** A section's actions and its status line. `work` answers the text of its success, or nothing. */
export function useAttempt() {
  const [status, setStatus] = useState<Status | null>(null);
  const [isBusy, setBusy] = useState(false);
  const refuse = (text: string) => setStatus({ kind: 'err', text });

  async function attempt(work: () => Promise<unknown>, whenFailed: string): Promise<void> {
    setStatus(null);
    setBusy(true);
    try {
      const text = await work();
      if (text && typeof text === 'string') setStatus({ kind: 'ok', text });
    } catch (error) {
      // The first helper with an answer wins; `whenFailed` is used when both give null or
      // undefined.
      refuse(serverTrouble(error) ?? triesUsedUp(error) ?? whenFailed);
    }
    // Reached after a failed `work` too, since the catch doesn't rethrow.
    setBusy(false);
  }

  return { status, isBusy, attempt, refuse };
}
