/*
 * Follows one post through a running backend, from connecting an account to cancelling. The steps
 * build on each other: the ticket's page creates the account whose id the post needs, and the
 * listed post gives the id to cancel. A second person tries the same post and the same id in
 * between.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startBackend, type TestBackend } from '../../tests/drivers/backend.ts';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startBackend();
});
afterAll(() => backend.remove());

test('posts are planned for connected accounts, kept, and cancelled by their owner alone', async () => {
  const { ask } = await backend.person();
  const stranger = await backend.person();
  const redirectUrl = `${backend.origin}/dashboard/account`;
  const { url } = (await ask('/api/social/connect', { redirectUrl })).body;
  // `fetch` follows the redirect, so `landed.url` is the page where the person ends up.
  const landed = await fetch(url, {
    method: 'POST',
    headers: { origin: backend.origin },
    body: new URLSearchParams({ platform: 'tiktok', name: '@ada' }),
  });
  expect(landed.url).toBe(`${redirectUrl}?connected=tiktok`);
  const { accounts } = (await ask('/api/social/accounts')).body;
  expect(accounts).toMatchObject([{ platform: 'tiktok', displayName: '@ada' }]);

  const scheduledAt = new Date(Date.now() + 3600_000).toISOString();
  const post = {
    videoUrl: 'https://example.com/a.mp4',
    caption: 'Hi',
    accountIds: [accounts[0].id],
    scheduledAt,
  };
  expect((await ask('/api/social/schedule', post)).status).toBe(204);
  // Each case spoils one field of a post that was just accepted, so the refusal can only come from
  // that field.
  for (const wrong of [{ videoUrl: undefined }, { accountIds: [] }, { scheduledAt: '2020-01-01T00:00:00Z' }])
    expect((await ask('/api/social/schedule', { ...post, ...wrong })).status).toBe(400);
  expect((await stranger.ask('/api/social/schedule', post)).status).toBe(400);

  const { posts } = (await ask('/api/social/schedule')).body;
  expect(posts).toMatchObject([{ status: 'scheduled', platforms: ['tiktok'], scheduledAt }]);
  const path = `/api/social/schedule/${posts[0].id}`;
  // Asked while the post still exists; after the owner's own cancelling, a 404 would prove
  // nothing.
  expect((await stranger.ask(path, undefined, 'DELETE')).status).toBe(404);
  expect((await ask(path, undefined, 'DELETE')).status).toBe(204);
  expect((await ask('/api/social/schedule')).body.posts).toEqual([]);
});
