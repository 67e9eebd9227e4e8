/*
 * Follows a refused preview from the service's answer, through the time it is held for an account,
 * to its end by a new plan or a new sign-in. The memory takes its clock as a function, so the
 * tests set the time instead of waiting.
 */
import { expect, it } from 'vitest';
import { accountScope } from '../backend/accountKeys.ts';
import { createRefusalMemory, noteAccountMe, previewRefusalFrom } from './refusals.ts';

const DAY = 86_400_000;
const now = Date.parse('2026-03-01T00:00:00Z');
const budget = (days: number) => ({
  code: 'preview_budget' as const,
  resetsAt: new Date(now + days * DAY).toISOString(),
});

it.each([
  [403, { code: 'email_unverified', message: 'x' }, { code: 'email_unverified' }],
  [403, { code: 'preview_budget' }, null],
  [
    429,
    { code: 'preview_budget', resetsAt: '2026-03-02T01:00:00+01:00', scope: 'day' },
    { code: 'preview_budget', resetsAt: '2026-03-02T00:00:00.000Z', scope: 'day' },
  ],
  [429, { code: 'preview_budget', scope: 'week' }, { code: 'preview_budget', resetsAt: null }],
  [429, { code: 'email_unverified' }, null],
  [500, { code: 'email_unverified' }, null],
  [403, [], null],
  [403, { code: 'email_unverified', more: 'x'.repeat(16_384) }, null],
])('reads the answer %d %j as %j', (status, body, refusal) => {
  // 01:00 at +01:00 is midnight in UTC. An unknown scope is left out, and a body over the size
  // limit isn't parsed at all.
  expect(previewRefusalFrom(status, JSON.stringify(body))).toEqual(refusal);
});

it.each([
  [budget(1), 1],
  [budget(40), 32],
  [budget(-1), 0],
  [{ code: 'preview_budget' as const, resetsAt: null }, 0],
  [{ code: 'email_unverified' as const }, 0],
])('holds %j for %d days', (refusal, days) => {
  let time = now;
  const memory = createRefusalMemory(() => time);
  memory.remember('ada', refusal);
  if (days > 0) {
    // The end is exclusive: the refusal stands a millisecond before it and is gone at it. A reset
    // 40 days away is cut to 32.
    time = now + days * DAY - 1;
    expect(memory.standing('ada')).toEqual(refusal);
    expect(memory.standing('bob')).toBeNull();
  }
  time = now + days * DAY;
  expect(memory.standing('ada')).toBeNull();
});

it('forgets a refusal with a new plan or a new sign-in', () => {
  const memory = createRefusalMemory(() => now);
  const ada = accountScope('ada');
  const note = (plan: string, signedIn = false) =>
    noteAccountMe(memory, { user: { id: 'ada' }, plan }, signedIn);
  memory.remember(ada, budget(1));
  // No plan was known when the refusal came, so the first one seen is only noted and doesn't count
  // as a change.
  note('free');
  note('free');
  expect(memory.standing(ada)).not.toBeNull();
  note('pro');
  expect(memory.standing(ada)).toBeNull();
  memory.remember(ada, budget(1));
  // A profile without a user can't be matched to an account, so even a sign-in clears nothing.
  expect(noteAccountMe(memory, { plan: 'free' }, true)).toBeNull();
  expect(memory.standing(ada)).not.toBeNull();
  // The plan is still 'pro', so it is the sign-in alone that clears the refusal.
  expect(note('pro', true)).toBe('ada');
  expect(memory.standing(ada)).toBeNull();
});
