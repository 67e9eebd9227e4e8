/*
 * Tests the order in which profile reads and sign-outs take effect, by holding each read open
 * until the test answers or fails it. Reads are numbered within the store's module, so a fresh
 * copy is imported for every test.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { Profile } from '../../lib/api/api.ts';

/** Each read of the profile waits until the test answers it. */
const reads: { answer: (profile: Profile) => void; fail: (error: unknown) => void }[] = [];

vi.mock('../../lib/api/api.ts', () => ({
  api: {
    me: () => new Promise((answer, fail) => reads.push({ answer, fail })),
    signIn: async () => {},
    // Signing out has to clear the profile even if the request fails.
    signOut: async () => {
      throw new Error('offline');
    },
  },
}));

let auth: typeof import('./useAuth.ts');
let errors: typeof import('../../../shared/errors/appError.ts');
beforeEach(async () => {
  reads.length = 0;
  vi.resetModules();
  auth = await import('./useAuth.ts');
  errors = await import('../../../shared/errors/appError.ts');
});

const ada: Profile = { user: { id: '1', email: 'ada@x', name: 'Ada' }, balance: 5 };
const state = () => auth.useAuth.getState();

it('drops an answer that comes after a newer one', async () => {
  // These are reads 1 and 2: once 2 is shown, 1 is dropped, yet its caller still gets ok.
  const [first, second] = [state().refresh(), state().refresh()];
  reads[1]?.answer({ ...ada, balance: 9 });
  expect(await second).toBe('ok');
  reads[0]?.answer(ada);
  expect(await first).toBe('ok');
  expect(state()).toMatchObject({ balance: 9, stale: false, canUseAi: true, socialScheduling: false });
});

it('marks an older answer as stale when a newer read failed', async () => {
  const [first, second] = [state().refresh(), state().refresh()];
  reads[1]?.fail(new Error('offline'));
  expect(await second).toBe('offline');
  reads[0]?.answer(ada);
  await first;
  // Read 1 is shown because nothing newer was, and is stale because read 2 failed.
  expect(state()).toMatchObject({ balance: 5, stale: true });
});

it('stays signed out when a slow answer arrives after signing out', async () => {
  const slow = state().refresh();
  // Writing the signed-out profile takes number 2, so the answer to read 1 can't land.
  await state().signOut();
  reads[0]?.answer(ada);
  await slow;
  expect(state().user).toBeNull();
});

it('signs out when the session is gone, and shows why signing in failed', async () => {
  const read = state().refresh();
  reads[0]?.fail(errors.appError('LMX-AUTH-1003'));
  expect(await read).toBe('auth');
  const signIn = state().signIn('ada@x', 'pw');
  // The profile is asked for only after the sign-in request has gone through, hence the wait for a
  // second read.
  await expect.poll(() => reads).toHaveLength(2);
  expect(state().loading).toBe(true);
  reads[1]?.fail(new Error('offline'));
  await signIn;
  expect(state()).toMatchObject({
    loading: false,
    error: "Couldn't sign in. Check your email and password.",
  });
});

it('reads again and again while the server is in trouble, and no more once it answers', async () => {
  // Imported after the module reset, so that it subscribes to the same copy of the store.
  const stop = (await import('./readUntilServerIsBack.ts')).readUntilServerIsBack();
  vi.useFakeTimers();
  void state().refresh();
  // The gap doubles from 1 second, and 16 is capped at 15.
  for (const gapSec of [1, 2, 4, 8, 15, 15]) {
    const asked = reads.length;
    reads.at(-1)?.fail(errors.appError('LMX-API-2001', { status: 503 }));
    await vi.advanceTimersByTimeAsync(gapSec * 1000);
    expect(reads).toHaveLength(asked + 1);
  }
  reads.at(-1)?.answer(ada);
  await vi.advanceTimersByTimeAsync(0);
  // The answer clears the trouble, which cancels the retry that was already scheduled.
  expect([state().user, state().trouble, vi.getTimerCount()]).toEqual([ada.user, null, 0]);
  stop();
  vi.useRealTimers();
});
