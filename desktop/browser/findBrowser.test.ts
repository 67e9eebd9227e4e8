/*
 * Checks the search for a browser on a scratch folder with two empty files, one that may be
 * executed and one that may not. Platform and environment are passed in as arguments, so the
 * machine's own settings play no part in what is looked for.
 */
import { chmodSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { scratchFolder } from '../../tests/drivers/scratchFolder.ts';
import { browserPaths, findBrowser } from './findBrowser.ts';

const folder = scratchFolder();
const program = (name: string, mode: number) => {
  const path = join(folder, name);
  writeFileSync(path, '');
  chmodSync(path, mode);
  return path;
};
const edge = program('microsoft-edge', 0o755);
// Without the right to execute it must be passed over, although this name is preferred to
// `microsoft-edge`.
program('chromium', 0o644);

test('takes the first browser that can be run, or the one that was named', () => {
  expect(findBrowser('linux', { PATH: `/nowhere:${folder}` })).toBe(edge);
  expect(findBrowser('linux', { PATH: folder, TESSARY_BROWSER: 'microsoft-edge' })).toBe(edge);
  expect(findBrowser('linux', { TESSARY_BROWSER: edge })).toBe(edge);
});

test('says what is missing', () => {
  expect(() => findBrowser('linux', { PATH: '/nowhere' })).toThrow('sudo apt install chromium');
  expect(() => findBrowser('linux', { PATH: folder, TESSARY_BROWSER: 'nope' })).toThrow('names "nope"');
});

test.each([
  ['darwin', { HOME: '/Users/me' }, '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome'],
  ['darwin', { HOME: '/Users/me' }, '/Users/me/Applications/Chromium.app/Contents/MacOS/Chromium'],
  [
    'win32',
    { PROGRAMFILES: 'C:\\Program Files' },
    'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
  ],
  ['win32', { LOCALAPPDATA: 'C:\\Local' }, 'C:\\Local\\Microsoft\\Edge\\Application\\msedge.exe'],
] as const)('%s keeps browsers in its usual places', (platform, env, path) => {
  // Only the list of candidates is computed here, so none of these programs has to exist.
  expect(browserPaths(platform, env)).toContain(path);
});
