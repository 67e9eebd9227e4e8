/*
 * Turns an error string into a sentence with a copy button and, when a handler is passed, a retry
 * button.
 */
import { useEffect, useRef, useState } from 'react';
import { readFailure } from '../../lib/runs/readFailure.ts';
import { Button } from '../controls/Button.tsx';
import styles from './FailureLine.module.css';

const COPIED_MS = 1600;

interface FailureLineProps {
  error: string | null | undefined;
  /** Shown after the sentence, such as how many tokens came back. */
  advice?: string | null;
  onRetry?: () => void;
  retryLabel?: string;
  className?: string;
}

/** A failure as a plain sentence, with the full text one click away for support. */
export function FailureLine({
  error,
  advice,
  onRetry,
  retryLabel = 'Try again',
  className,
}: FailureLineProps) {
  const [copied, setCopied] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Without this a reset still waiting at unmount would fire on a component that is gone.
  useEffect(() => () => clearTimeout(timer.current), []);
  // Placed after the hooks, because React needs them to run in the same order on every render.
  if (!error) return null;
  const { sentence, detail } = readFailure(error);

  const copy = async () => {
    try {
      await navigator.clipboard.writeText(detail ?? sentence);
    } catch {
      // A refused clipboard write leaves the label alone, so "Copied" stands only for text that
      // was written.
      return;
    }
    setCopied(true);
    // A second click restarts the 1.6 s; otherwise the first timer would take the label away
    // early.
    clearTimeout(timer.current);
    timer.current = setTimeout(() => setCopied(false), COPIED_MS);
  };

  return (
    <div role="alert" className={className ? `${styles.line} ${className}` : styles.line}>
      <p>
        <span className={styles.sentence}>{sentence}</span>
        {advice && <span className={styles.advice}> {advice}</span>}
      </p>
      <div className={styles.actions}>
        {onRetry && <Button onClick={onRetry}>{retryLabel}</Button>}
        <Button look="link" onClick={copy}>
          {copied ? 'Copied' : 'Copy details for support'}
        </Button>
      </div>
    </div>
  );
}
