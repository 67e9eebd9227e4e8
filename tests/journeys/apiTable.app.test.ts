/*
 * Runs the page's API client against a real test backend, without a window. The client's calls go
 * through a stubbed window.lumvex to the host's own backend access, which keeps the session in a
 * cookie jar on disk. The single test walks one account through its life, from sign-up over jobs,
 * payments and scheduled posts to sign-out. Its steps build on each other, because the session and
 * the server's records carry over.
 */
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { createCookieJar } from '../../desktop/cookies/cookieJar.ts';
import { createBackendAccess } from '../../main/backend/backendAccess.ts';
import { api, passwordResetUrl } from '../../renderer/lib/api/api.ts';
import { isOutOfTokens } from '../../renderer/lib/api/request.ts';
import { startBackend, type TestBackend } from '../drivers/backend.ts';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startBackend();
  const { apiFetch } = createBackendAccess({
    cookies: createCookieJar(join(backend.dataFolder, 'cookies.json')),
    isPackaged: true,
    env: { LUMVEX_API_ORIGIN: backend.origin },
  });
  // Gives the client the parts of the window that it needs here. The client is imported before
  // this runs, so it must read the window when it is called and not while it loads.
  vi.stubGlobal('window', {
    lumvexConfig: { backendOrigin: backend.origin },
    lumvex: { apiFetch, log() {}, getDemoKey: async () => '' },
  });
});
afterAll(() => backend.remove());

test("the page's calls, through the host, are the ones that the backend answers", async () => {
  const [email, password] = ['ada@example.com', 'correct horse'];
  const job = { mode: 'clips', durationSec: 600, reuseTranscript: true } as const;
  await api.signUp(email, password, 'A');
  // The account exists but its address is not confirmed, so a job is refused until the mailed link
  // has been fetched below.
  await expect(api.startJob(job)).rejects.toMatchObject({ code: 'LMX-AUTH-1004' });
  await api.resendVerification(email);
  await fetch(backend.linkSentTo(email));
  await api.updateProfile('Ada');
  expect(await api.me()).toMatchObject({ user: { name: 'Ada' }, canUseAi: true });

  const { totalTokens } = await api.estimate(job);
  // Releasing a job that has done no work gives back exactly what the estimate named, which ties
  // the three calls to one price.
  expect(await api.releaseJob((await api.startJob(job)).jobId)).toMatchObject({ refunded: totalTokens });
  // 36,000 seconds are ten hours, more than the balance of a new account pays for.
  await expect(api.startJob({ mode: 'edit', durationSec: 36_000 })).rejects.toSatisfy(isOutOfTokens);

  const presets = [{ name: 'Bold', config: {} }];
  await api.putPresets(presets);
  expect(await api.getPresets()).toEqual({ presets });

  const { pricing } = (await api.pricing()) as { pricing: { plans: { id: string }[] } };
  const shop = await Promise.all([api.checkout(0), api.checkoutPlan(pricing.plans[0]!.id), api.portal()]);
  for (const { url } of [...shop, { url: `${api.baseUrl}/pricing` }])
    expect(await (await fetch(url)).text()).toContain('No money moves');
  for (const url of [passwordResetUrl(), `${api.baseUrl}/downloads/latest.json`])
    expect((await fetch(url)).status).toBe(200);

  // Connecting happens on a web page, so the test posts that page's form itself, with the
  // backend's own origin as a browser would send it.
  await fetch((await api.socialConnect()).url, {
    method: 'POST',
    headers: { origin: backend.origin },
    body: new URLSearchParams({ platform: 'tiktok', name: '@ada' }),
  });
  // The generated caption is spread into the post, and the account ids come from the connection
  // made above. The date lies far ahead, so the post is still waiting when it is listed and
  // cancelled.
  await api.schedulePost({
    ...(await api.generateCaption('Hiring early hurts a business.', 'tiktok')),
    clipId: 'a',
    videoUrl: 'https://example.com/a.mp4',
    title: 'Hiring',
    accountIds: (await api.socialAccounts()).accounts.map(({ id }) => id),
    scheduledAt: '2100-01-01T00:00:00.000Z',
    timezone: 'UTC',
  });
  const { posts } = await api.listScheduledPosts();
  expect(posts).toMatchObject([{ caption: expect.stringContaining('#hiring'), platforms: ['tiktok'] }]);
  await api.cancelScheduledPost(posts[0]!.id);

  expect(await api.listAccounts()).toMatchObject([{ providerId: 'credential' }]);
  await api.changePassword(password, 'another horse', true);
  // Taken before the next sign-in, so this is the older session. Revoking it, and then the others,
  // must leave just the one that is making the calls.
  const [earlier] = await api.listSessions();
  await api.signIn(email, 'another horse');
  await api.revokeSession(earlier!.token);
  await api.revokeOtherSessions();
  expect(await api.listSessions()).toHaveLength(1);
  await api.signOut();
  // The code differs from the 1004 of an unconfirmed address above: here nobody is signed in.
  await expect(api.me()).rejects.toMatchObject({ code: 'LMX-AUTH-1003' });
});
