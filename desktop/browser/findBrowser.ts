import { basename, delimiter, join } from 'node:path';
import { isProgram, onPath } from '../system/onPath.ts';

const PROGRAMS = [
  'chromium',
  'google-chrome-stable',
  'google-chrome',
  'microsoft-edge-stable',
  'microsoft-edge',
  'chrome',
];
const SNAPS = '/snap/bin';
const MAC_APPS = ['Google Chrome', 'Chromium', 'Microsoft Edge'];
const WINDOWS_PATHS = [
  'Google\\Chrome\\Application\\chrome.exe',
  'Chromium\\Application\\chrome.exe',
  'Microsoft\\Edge\\Application\\msedge.exe',
];

/**
 * Distributions start their browser through a script whose many small programs take as long as all of our own start.
 * We give every setting ourselves, so the program behind it will do.
 */
const BEHIND_SCRIPTS: Record<string, string> = {
  chromium: '/usr/lib/chromium/chromium',
  'google-chrome': '/opt/google/chrome/chrome',
  'google-chrome-stable': '/opt/google/chrome/chrome',
  'microsoft-edge': '/opt/microsoft/msedge/msedge',
  'microsoft-edge-stable': '/opt/microsoft/msedge/msedge',
};

class MissingBrowserError extends Error {}

type Environment = Readonly<Record<string, string | undefined>>;

/** Where each system keeps its browsers, the preferred ones first. */
export function browserPaths(platform: NodeJS.Platform, env: Environment): string[] {
  if (platform === 'darwin')
    return ['/Applications', join(env.HOME ?? '', 'Applications')].flatMap((folder) =>
      MAC_APPS.map((name) => `${folder}/${name}.app/Contents/MacOS/${name}`),
    );
  if (platform === 'win32')
    return WINDOWS_PATHS.flatMap((path) =>
      [env.PROGRAMFILES, env['PROGRAMFILES(X86)'], env.LOCALAPPDATA]
        .filter((folder) => folder !== undefined)
        .map((folder) => `${folder}\\${path}`),
    );
  const folders = (env.PATH ?? '').split(delimiter).filter((folder) => folder !== '');
  const usual = folders.filter((folder) => folder !== SNAPS);
  return [
    ...PROGRAMS.flatMap((name) => usual.map((folder) => join(folder, name))),
    // Tried late, because a snap can reach few folders and starts slowly.
    join(SNAPS, 'chromium'),
    // On Ubuntu only a script that asks for the snap.
    ...usual.map((folder) => join(folder, 'chromium-browser')),
  ];
}

/** The browser that draws the windows: the one named by TESSARY_BROWSER, else the first installed one. */
export function findBrowser(platform = process.platform, env: Environment = process.env): string {
  const wanted = env.TESSARY_BROWSER;
  if (wanted) {
    const path = /[\\/]/.test(wanted) ? wanted : onPath(wanted, env.PATH);
    if (path && isProgram(path)) return path;
    throw new MissingBrowserError(
      `The setting TESSARY_BROWSER names "${wanted}", but there is no such program. Correct it or remove it.`,
    );
  }
  const found = browserPaths(platform, env).find(isProgram);
  const behind = found?.startsWith('/usr/bin/') ? BEHIND_SCRIPTS[basename(found)] : undefined;
  if (behind && isProgram(behind)) return behind;
  if (found) return found;
  const hint = platform === 'linux' ? ' (on Debian and Ubuntu: "sudo apt install chromium")' : '';
  throw new MissingBrowserError(
    'Tessary draws its window with Chromium, Google Chrome or Microsoft Edge, and none of them was found. ' +
      `Install one${hint}, or name its program in the setting TESSARY_BROWSER.`,
  );
}
