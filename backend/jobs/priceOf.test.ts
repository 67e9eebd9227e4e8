/*
 * Checks the rounding and the lower limit of prices, and which request bodies are refused as jobs.
 */
import { expect, test } from 'vitest';
import { parseJob, perMinute, priceOf } from './priceOf.ts';

test('a price is whole, never nothing, and lower for what was paid before', () => {
  for (const mode of ['edit', 'clips', 'multicam', 'street'] as const) {
    expect(priceOf({ mode, durationSec: 0, reuseTranscript: true, reuseTitle: true })).toBe(1);
    expect(priceOf({ mode, durationSec: 120 })).toBe(2 * perMinute(mode));
    // For an edit, 6 * 61 / 60 is 6.1 and rounds up to 7, one more than a full minute.
    expect(priceOf({ mode, durationSec: 61 })).toBe(perMinute(mode) + 1);
    expect(priceOf({ mode, durationSec: 600, reuseTranscript: true })).toBeLessThan(10 * perMinute(mode));
  }
});

test.each([
  null,
  [],
  { mode: 'toString', durationSec: 1 },
  { mode: 'edit' },
  { mode: 'edit', durationSec: -1 },
  { mode: 'edit', durationSec: 1e9 },
])('%j is no job', (body) => {
  expect(parseJob(body)).toBeNull();
});
