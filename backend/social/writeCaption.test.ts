/*
 * Checks that a caption comes from the transcript's own words and keeps to its platform's limit.
 */
import { expect, test } from 'vitest';
import { writeCaption } from './writeCaption.ts';

const talk =
  'So, hello. The first hire cost my business a year. Hiring early hurts a small business. Anyway, thanks for that.';

test('a caption quotes the line that says most, and tags its topics', () => {
  const [line, tags] = writeCaption(talk, 'tiktok').split('\n\n');
  expect(talk).toContain(line);
  expect(line).toContain('business');
  expect(tags).toContain('#business');
});

test('a caption fits its platform, also from a transcript without full stops', () => {
  // 2820 characters without a full stop. The first twelve-word stretch has 68 characters; with the
  // blank line and 26 characters of tags it makes 96, just within YouTube's 100.
  const endless = 'we talk about growing vegetables in winter and '.repeat(60);
  for (const [platform, limit] of [
    ['youtube', 100],
    ['snapchat', 160],
  ] as const) {
    const caption = writeCaption(endless, platform);
    expect(caption.length).toBeGreaterThan(20);
    expect(caption.length).toBeLessThanOrEqual(limit);
  }
  expect(writeCaption('  ', 'tiktok')).toBe('');
});
