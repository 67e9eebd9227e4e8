import { isPreviewRefusal } from '../../../shared/records/preview.ts';
import { budgetNotice, type NoticeFormat, type PreviewProfile } from './budgetNotice.ts';

/** How the page tells of a refused preview: the banner that asks to verify the email, or a short notice. */
export type PreviewFeedback = { kind: 'banner' } | { kind: 'notice'; text: string };

export function previewFeedback(
  answer: unknown,
  now: number,
  format?: NoticeFormat,
  profile?: PreviewProfile,
): PreviewFeedback | null {
  if (!isPreviewRefusal(answer)) return null;
  if (answer.code === 'email_unverified') return { kind: 'banner' };
  return { kind: 'notice', text: budgetNotice(answer.resetsAt, now, format, answer.scope, profile) };
}
