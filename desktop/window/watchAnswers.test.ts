/*
 * Runs the watcher on fake timers against a page whose answer time the test sets; each report
 * stays open until `dismiss` settles it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { watchAnswers } from './watchAnswers.ts';

afterEach(() => vi.useRealTimers());

test('a page that is only slow is left alone; one that hangs is told of once, and again after the answer', async () => {
  vi.useFakeTimers();
  // Three ticks of 3 s pass unanswered within 10 s, fewer than the five that count as silence.
  let pageTakesMs = 10_000;
  let dismiss = () => {};
  const onSilent = vi.fn(() => new Promise<void>((resolve) => (dismiss = resolve)));
  const stop = watchAnswers(() => new Promise((resolve) => setTimeout(resolve, pageTakesMs)), onSilent);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(onSilent).not.toHaveBeenCalled();

  pageTakesMs = 1e9;
  await vi.advanceTimersByTimeAsync(120_000);
  expect(onSilent).toHaveBeenCalledOnce();
  dismiss();
  // Counting restarts at zero, so five more ticks, 15 s, bring the second report.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(onSilent).toHaveBeenCalledTimes(2);

  dismiss();
  stop();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(onSilent).toHaveBeenCalledTimes(2);
});
