/*
 * Checks the version comparison by itself, then the whole update check with a fake dialog, feed
 * and browser. `check` answers the feed request with the given body and status and presses the
 * button at index `pressed`. It returns the dialog's arguments, undefined if none was shown, and
 * the addresses that were opened.
 */
import { describe, expect, it, vi } from 'vitest';
import { checkForUpdates } from './updateCheck.ts';
import { feedKey, isNewer } from './updateFeed.ts';

// The parts compare as numbers, so 10 is newer than 2 although it sorts before it as text. A
// suffix such as `-beta` is ignored, and `2.0` has too few numbers to count as a version.
it.each([
  ['1.4.2', '1.4.10', true],
  ['1.4.2', '1.4.2-beta', false],
  ['1.4.2', ' 2.0.0 ', true],
  ['1.4.2', '2.0', false],
  ['2.0.0', '1.9.9', false],
])('from %s, %s is newer: %s', (current, offered, newer) => {
  expect(isNewer(current, offered)).toBe(newer);
});

describe('the check', () => {
  async function check(
    body: unknown,
    { pressed = 0, status = 200, platform = 'darwin', arch = 'arm64' } = {},
  ) {
    const message = vi.fn(async () => pressed);
    const openExternal = vi.fn(async () => {});
    await checkForUpdates({
      app: { version: '1.4.2', platform, dialogs: { message }, system: { openExternal } } as never,
      siteOrigin: 'https://site.example',
      arch,
      fetch: async (url) => {
        expect(url).toBe('https://site.example/downloads/latest.json');
        return new Response(typeof body === 'string' ? body : JSON.stringify(body), { status });
      },
    });
    return { asked: message.mock.calls[0] as unknown[] | undefined, opened: openExternal.mock.calls.flat() };
  }
  const feed = { version: '1.5.0', downloads: { 'mac-arm64': '/downloads/tessary.dmg' } };

  it('offers the download of this computer', async () => {
    const { asked, opened } = await check(feed);
    expect(asked?.[0]).toBeNull();
    expect(asked?.[1]).toMatchObject({
      message: 'Update available (v1.5.0)',
      detail: 'A new version of Tessary is ready to download.',
      buttons: ['Download', 'Later'],
    });
    expect(opened).toEqual(['https://site.example/downloads/tessary.dmg']);
    expect((await check(feed, { pressed: 1 })).opened).toEqual([]);
  });

  it("offers the site's root where there is no download, or one from elsewhere", async () => {
    expect(feedKey('win32', 'arm64')).toBeNull();
    // `arch` stays `arm64` here, a pair without a feed key, so the user gets the site and no
    // download.
    expect((await check(feed, { platform: 'win32' })).opened).toEqual(['https://site.example/']);
    // The key matches, but the value isn't a path under `/downloads/`, so it is dropped.
    const stray = { ...feed, downloads: { 'mac-arm64': 'https://stray.example/x.dmg' } };
    expect((await check(stray)).opened).toEqual(['https://site.example/']);
  });

  it.each([
    ['a failed status', feed, 404],
    ['no downloads', { version: '9.0.0', downloads: null }, 200],
    ['no JSON', '<html>', 200],
    ['the running version', { ...feed, version: '1.4.2' }, 200],
  ])('stays silent for %s', async (_, body, status) => {
    expect((await check(body, { status })).asked).toBeUndefined();
  });
});
