/*
 * Works out an application's folders from the platform, the environment and, on Linux, the
 * desktop's own settings file. Platform and environment are parameters, so other systems can be
 * asked about from this one.
 */
import { readFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import type { PathName } from './types.ts';

type Environment = Readonly<Record<string, string | undefined>>;

/** A folder that the desktop lets people move, as its settings name it: XDG_DOWNLOAD_DIR="$HOME/Downloads". */
function userFolder(key: string, config: string, home: string): string | null {
  try {
    const settings = readFileSync(join(config, 'user-dirs.dirs'), 'utf8');
    const path = settings.match(new RegExp(`^\\s*${key}="(.+)"`, 'm'))?.[1];
    // With the home /home/me, "$HOME/Files" becomes "/home/me/Files". The lookahead leaves a name
    // such as "$HOMEWORK" alone.
    return path?.replace(/^\$HOME(?=\/|$)/, home) ?? null;
  } catch {
    // An unreadable settings file counts as no setting, and the caller falls back to the folder
    // below home.
    return null;
  }
}

/** Where this system keeps an application's folders. TESSARY_USER_DATA moves the user-data folder. */
export function appPaths(
  name: string,
  platform: NodeJS.Platform = process.platform,
  env: Environment = process.env,
): Record<PathName, string> {
  // An empty variable counts as unset here, which ?? would not do.
  const home = env.HOME || env.USERPROFILE || homedir();
  const config = env.XDG_CONFIG_HOME || join(home, '.config');
  const settingsFolder = {
    darwin: join(home, 'Library/Application Support'),
    win32: env.APPDATA || join(home, 'AppData/Roaming'),
  }[platform as string];
  const userData = env.TESSARY_USER_DATA || join(settingsFolder ?? config, name);
  // Platforms other than darwin and win32 have no entry above and follow the Linux rules.
  const isLinux = settingsFolder === undefined;
  return {
    userData,
    downloads: (isLinux && userFolder('XDG_DOWNLOAD_DIR', config, home)) || join(home, 'Downloads'),
    documents: (isLinux && userFolder('XDG_DOCUMENTS_DIR', config, home)) || join(home, 'Documents'),
    temp: tmpdir(),
    logs:
      platform === 'darwin' && !env.TESSARY_USER_DATA
        ? join(home, 'Library/Logs', name)
        : join(userData, 'logs'),
  };
}
