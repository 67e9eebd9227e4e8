import type { PreviewRefusal } from '../../../shared/records/preview.ts';
import type { PreviewProfile } from '../../lib/previews/budgetNotice.ts';
import { type PreviewFeedback, previewFeedback } from '../../lib/previews/previewFeedback.ts';
import { markEmailUnverified, useAuth } from '../account/useAuth.ts';
import { showToast } from '../shell/toast.ts';

const NOTICE_MS = 8000;

let lastNotice: { text: string; at: number } | null = null;

/** Whether this account may ask for previews now. */
export const previewAllowed = (): boolean => useAuth.getState().canUseAi;

function applyPreviewFeedback(feedback: PreviewFeedback, now = Date.now()): void {
  if (feedback.kind === 'banner') {
    markEmailUnverified();
    return;
  }
  const { text } = feedback;
  // Clips that are refused together tell the user once.
  if (lastNotice?.text === text && now - lastNotice.at < NOTICE_MS) return;
  lastNotice = { text, at: now };
  showToast(text, { ms: NOTICE_MS });
}

/** Shows a refusal to the user and returns nothing; returns any other answer unchanged. */
export function previewAnswer<T extends object>(
  answer: T | PreviewRefusal | null | undefined,
  now = Date.now(),
  profile: PreviewProfile = 'captions',
): T | null {
  const feedback = previewFeedback(answer, now, undefined, profile);
  if (!feedback) return (answer as T | null | undefined) ?? null;
  applyPreviewFeedback(feedback, now);
  return null;
}
