/*
 * Tests the parts behind the AI routes on their own, without an engine or a server. Lanes are
 * driven by promises that the test ends by hand, and the budget by an in-memory store and fixed
 * times, so order and midnight don't depend on the clock. The last tests check how form fields
 * become a range of voices, and what a slow answer looks like when its work fails.
 */
import { expect, test } from 'vitest';
import { openStore } from '../data/openStore.ts';
import { createLanes } from './lanes.ts';
import { createPreviewBudget } from './previewBudget.ts';
import { parsePreviewForm } from './previewForm.ts';
import { answerWithSignsOfLife } from './signsOfLife.ts';

/**
 * Immediates run after the pending promise callbacks, so whatever could start by now has started.
 */
const settled = () => new Promise((resolve) => setImmediate(resolve));

test('lanes run so much at once, and whoever leaves takes nobody’s turn', async () => {
  const inLane = createLanes(2);
  // Holds one function for each started task, in starting order: the first ends "a", the second
  // "b".
  const ends: (() => void)[] = [];
  const started: string[] = [];
  const leave = new AbortController();
  const run = (name: string, signal = new AbortController().signal) =>
    inLane(signal, async () => {
      started.push(name);
      await new Promise<void>((end) => ends.push(end));
    });
  const [first, , third] = [run('a'), run('b'), run('c', leave.signal), run('d'), run('e')];
  await settled();
  expect(started).toEqual(['a', 'b']);
  leave.abort(new Error('gone'));
  await expect(third).rejects.toThrow('gone');
  // The lane of "a" goes to "d", because "c" has left the queue.
  ends[0]!();
  await first;
  await settled();
  expect(started).toEqual(['a', 'b', 'd']);
  ends[1]!();
  await settled();
  expect(started).toEqual(['a', 'b', 'd', 'e']);
});

test('the budget counts what is under way, gives back what failed, and comes back at midnight', () => {
  const budget = createPreviewBudget(openStore(':memory:'));
  // Two hours before a midnight that ends both a day and a month.
  const now = Date.parse('2026-03-31T22:00:00Z');
  const hour = 3600;
  const take = (hours: number, plan: 'free' | 'plan' = 'free', at = now, account = 'ada') =>
    budget.take(account, hours * hour, plan, at) as { spend(): void; giveBack(): void };
  const first = take(4);
  const refused = { scope: 'day', resetsAt: '2026-04-01T00:00:00.000Z' };
  // 4 hours under way and 3 more make 7, over the free 6 for a day, though nothing is stored yet.
  expect(take(3)).toEqual(refused);
  first.giveBack();
  // A share closes once: the second return and the late spend change nothing, or the full 6 hours
  // below would be refused.
  first.giveBack();
  first.spend();
  const second = take(6);
  second.spend();
  second.giveBack();
  // Zero seconds count as five, which no longer fit into a spent day.
  expect(take(0)).toEqual(refused);
  expect(take(1, 'plan')).not.toHaveProperty('scope');
  expect(take(1, 'free', now, 'bob')).not.toHaveProperty('scope');
  // At midnight the stored 6 hours drop out. The plan's hour above is still under way, and with
  // these 5 it makes exactly 6, which is allowed.
  expect(take(5, 'free', now + 2 * hour * 1000)).not.toHaveProperty('scope');
  const days = Array.from({ length: 10 }, (_, day) => Date.parse('2026-05-01T12:00:00Z') + day * 86_400_000);
  for (const day of days) take(6, 'free', day, 'cy').spend();
  // Ten days of 6 hours use up the month's 60, so the month is named although this day is
  // untouched.
  expect(take(1, 'free', Date.parse('2026-05-20T12:00:00Z'), 'cy')).toEqual({
    scope: 'month',
    resetsAt: '2026-06-01T00:00:00.000Z',
  });
});

// Valid speakers win over the default range; an invalid range, such as 3 to 2, counts as none.
test.each([
  [{}, undefined],
  [{ labels: '1' }, { min: 1, max: 10 }],
  [{ profile: 'street' }, { min: 1, max: 10 }],
  [
    { profile: 'street', speakers: '{"min":1,"max":3}' },
    { min: 1, max: 3 },
  ],
  [{ speakers: '{"min":3,"max":2}' }, undefined],
])('a preview with %j tells %j voices apart', (fields, voices) => {
  const form = new FormData();
  form.append('file', new Blob(['sound']), 'audio.m4a');
  for (const [name, value] of Object.entries({ durationSec: '5', ...fields })) form.append(name, value);
  expect(parsePreviewForm(form)).toMatchObject({ durationSec: 5 });
  expect(parsePreviewForm(form)?.voices).toEqual(voices);
});

test('a slow answer sends blanks first, and still tells what failed', async () => {
  expect(await (await answerWithSignsOfLife(Promise.resolve({ a: 1 }))).text()).toBe('{"a":1}');
  await expect(answerWithSignsOfLife(Promise.reject(new Error('no')))).rejects.toThrow('no');
  let fail = (_: Error) => {};
  const slow = await answerWithSignsOfLife(
    new Promise((_, reject) => {
      fail = reject;
    }),
    0,
  );
  // The answer has begun by now, so the failure can only be told in its body.
  fail(new Error('The disk is full.'));
  const text = await slow.text();
  expect(text).toMatch(/^ +\{/);
  expect(JSON.parse(text)).toEqual({ code: 'failed', message: 'The disk is full.' });
});
