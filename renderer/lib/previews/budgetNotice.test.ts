import { expect, it } from 'vitest';
import { budgetNotice, noTranscriptText } from './budgetNotice.ts';

const now = Date.parse('2026-03-10T12:00:00Z');
const format = { locale: 'en-GB', timeZone: 'UTC' };
const inHours = (hours: number) => new Date(now + hours * 3_600_000).toISOString();
const TAIL = ' Exports still caption your video.';

it.each([
  [inHours(23), undefined, "Today's caption previews are used up — they come back at 11:00."],
  [inHours(24 + 4 / 60), undefined, "Today's caption previews are used up — they come back at 12:04."],
  [inHours(48), undefined, "This month's caption previews are used up — they come back on 12 March, 12:00."],
  [inHours(3), 'month', "This month's caption previews are used up — they come back at 15:00."],
  [inHours(72), 'day', "Today's caption previews are used up — they come back at 12:00."],
  [inHours(-1), 'day', 'Caption previews are used up for now.'],
  ['soon', 'day', 'Caption previews are used up for now.'],
  [null, undefined, 'Caption previews are used up for now.'],
] as const)('a budget that resets at %s, by the %s', (resetsAt, scope, text) => {
  expect(budgetNotice(resetsAt, now, format, scope)).toBe(text + TAIL);
});

it('speaks of interviews in Street, and of what an empty transcript needs', () => {
  expect(budgetNotice(inHours(1), now, format, 'day', 'street')).toBe(
    "Today's interview transcriptions are used up — they come back at 13:00.",
  );
  expect(noTranscriptText({ code: 'email_unverified' }, 'clip')).toMatch(/^Verify your email/);
  expect(noTranscriptText({ code: 'preview_budget', resetsAt: null }, 'clip')).toMatch(/^Caption previews/);
  expect(noTranscriptText({ code: 'video_gone' }, 'clip')).toMatch(/^This clip isn’t where it was/);
  expect(noTranscriptText(undefined, 'video')).toContain('transcribe this video.');
});
