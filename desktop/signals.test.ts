/*
 * Plays timed signals through a plain emitter instead of the process, and compares which callbacks
 * ran and in what order. Fake timers make a minute pass at once.
 */
import { EventEmitter } from 'node:events';
import { afterEach, expect, it, vi } from 'vitest';
import { hearSignals } from './signals.ts';

afterEach(() => vi.useRealTimers());

it.each([
  ['Ctrl+C, which npm repeats', { SIGINT: [0, 250] }, 'ask'],
  ['a second Ctrl+C', { SIGINT: [0, 5, 1000] }, 'ask end'],
  ['Ctrl+C long after the window was kept', { SIGINT: [0, 60_000] }, 'ask ask'],
  ['a closed terminal, of which its shell tells too', { SIGHUP: [0, 5] }, 'ask ask'],
  ['a logout', { SIGTERM: [0], SIGHUP: [5] }, 'end'],
])('%s', (_case, signals, expected) => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockReturnValue();
  const source = new EventEmitter();
  const done: string[] = [];
  hearSignals(
    source,
    () => done.push('ask'),
    () => done.push('end'),
  );
  // Times count in milliseconds from the start: SIGINT at 0, 5 and 1000 must give "ask end".
  for (const [signal, timesMs] of Object.entries(signals))
    for (const timeMs of timesMs) setTimeout(() => source.emit(signal), timeMs);
  vi.runAllTimers();
  expect(done.join(' ')).toBe(expected);
});
