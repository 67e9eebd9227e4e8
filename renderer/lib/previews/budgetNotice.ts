import { capital } from '../../../shared/general/capital.ts';
import type { PreviewRefusal } from '../../../shared/records/preview.ts';

/** What the previews are for: captions in Edit and Folder, or the interviews of Street. */
export type PreviewProfile = 'captions' | 'street';

/** Absent: the system's. */
export interface NoticeFormat {
  locale?: string;
  timeZone?: string;
}

const DAY_MS = 86_400_000;
/** The service's clock and this one may differ. */
const SKEW_MS = 300_000;

const NOTICE_WORDS: Readonly<Record<PreviewProfile, { what: string; tail: string }>> = {
  captions: { what: 'caption previews', tail: ' Exports still caption your video.' },
  street: { what: 'interview transcriptions', tail: '' },
};

/** Why a clip has no transcript: the service refused, or there is nothing to hear. */
export type PreviewProblem = PreviewRefusal | { code: 'video_gone' };

const VERIFY_PANEL_TEXT = 'Verify your email to turn on caption previews.';

/** Says that a budget is used up, and when it comes back. */
export function budgetNotice(
  resetsAt: string | null,
  now: number,
  { locale, timeZone }: NoticeFormat = {},
  scope?: 'day' | 'month',
  profile: PreviewProfile = 'captions',
): string {
  const { what, tail } = NOTICE_WORDS[profile];
  const reset = Date.parse(resetsAt ?? '');
  if (!(reset > now)) return `${capital(what)} are used up for now.${tail}`;
  const isSoon = reset - now <= DAY_MS + SKEW_MS;
  const isMonthly = scope ? scope === 'month' : !isSoon;
  const write = (options: Intl.DateTimeFormatOptions) =>
    new Intl.DateTimeFormat(locale, { ...options, timeZone }).format(reset);
  const time = write({ timeStyle: 'short' });
  if (!isMonthly) return `Today's ${what} are used up — they come back at ${time}.${tail}`;
  const when = isSoon ? `at ${time}` : `on ${write({ day: 'numeric', month: 'long' })}, ${time}`;
  return `This month's ${what} are used up — they come back ${when}.${tail}`;
}

/** What an empty transcript panel says; the noun is what the mode calls its videos. */
export function noTranscriptText(
  refusal: PreviewProblem | undefined,
  noun: 'clip' | 'video',
  now = Date.now(),
  format?: NoticeFormat,
): string {
  switch (refusal?.code) {
    case 'email_unverified':
      return VERIFY_PANEL_TEXT;
    case 'preview_budget':
      return budgetNotice(refusal.resetsAt, now, format, refusal.scope);
    case 'video_gone':
      return `This ${noun} isn’t where it was. Put it back, then select it again.`;
    case undefined:
      return `Couldn’t transcribe this ${noun}. Check your connection, then select it again to retry.`;
  }
}
