/*
 * Turns the status of a speaker-following entry into a badge: a progress note while it loads, an
 * error note with an optional retry button when it has failed, and nothing at other times.
 */
import type { ReactNode } from 'react';
import type { ReframeEntry } from '../../lib/queue/previewEntry.ts';
import styles from './SpeakerStatus.module.css';

/** A short note at the top of the stage about work that is running or has failed. */
export const StageBadge = ({ failed = false, children }: { failed?: boolean; children: ReactNode }) => (
  <p role="status" className={styles.badge} data-failed={failed || undefined}>
    {children}
  </p>
);

const SPEAKER_TEXTS = {
  loading: 'Following the speaker…',
  error: "Couldn't follow the speaker — using a fixed frame",
};

interface SpeakerStatusProps {
  state: Pick<ReframeEntry, 'status'> | null | undefined;
  onRetry?: () => void;
  texts?: typeof SPEAKER_TEXTS;
}

export function SpeakerStatus({ state, onRetry, texts = SPEAKER_TEXTS }: SpeakerStatusProps) {
  // A missing entry and a ready one both draw nothing, so any status that gets past the next check
  // as well is shown as failed.
  if (!state || state.status === 'ready') return null;
  if (state.status === 'loading') return <StageBadge>{texts.loading}</StageBadge>;
  return (
    <StageBadge failed>
      {texts.error}{' '}
      {onRetry && (
        <button type="button" onClick={onRetry}>
          Try again
        </button>
      )}
    </StageBadge>
  );
}
