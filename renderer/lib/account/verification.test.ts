/*
 * Runs the rules of the verify banner on plain values, with the time passed in as a number, so
 * that no timer or component is needed.
 */
import { expect, it } from 'vitest';
import { DEMO_USER_EMAIL } from '../../../shared/account/demoUser.ts';
import { appError } from '../../../shared/errors/appError.ts';
import { keepPress, resendOutcome, resendView, showsVerifyBanner } from './verification.ts';

it('asks only a real person whose previews are refused to verify the email', () => {
  const users = [{ email: 'ada@example.com' }, { email: DEMO_USER_EMAIL }, null];
  expect(users.map((user) => showsVerifyBanner(user, false))).toEqual([true, false, false]);
  expect(showsVerifyBanner(users[0]!, true)).toBe(false);
});

it.each([
  [appError('LMX-API-2001', { status: 400, code: 'EMAIL_ALREADY_VERIFIED' }), null],
  [appError('LMX-API-2001', { status: 429 }), 'Too many emails requested. Try again in a while.'],
  [undefined, "Couldn't send the email. Try again."],
])('offers the button again after a resend that failed with %s', (error, note) => {
  // With 1 ms gone the button is already back, since the wait applies to a sent message alone.
  const press = { userId: 'ada', outcome: resendOutcome(error), at: 0 };
  expect(resendView(press, 1)).toEqual({ note, button: true });
});

it('gives a sent message half a minute, for who sent it and while the banner shows', () => {
  const press = { userId: 'ada', outcome: 'sent', at: 1000 } as const;
  // The age here is 29,999 ms, just under RESEND_AGAIN_MS. One millisecond later it is exactly
  // 30,000, which no longer counts as fresh.
  expect(resendView(press, 30_999)).toEqual({ note: 'Sent — check your inbox', button: false });
  expect(resendView(press, 31_000)).toEqual({ note: null, button: true });
  expect(keepPress(press, true, 'ada')).toBe(press);
  expect([keepPress(press, true, 'bob'), keepPress(press, false, 'ada')]).toEqual([null, null]);
});
