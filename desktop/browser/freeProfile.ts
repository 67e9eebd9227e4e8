import { readlinkSync, rmdirSync, rmSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { commandLine } from '../system/commandLine.ts';

/** A browser that is killed leaves a folder with its socket among the temporary files. */
export function removeSocketFolder(profile: string): void {
  try {
    const folder = dirname(readlinkSync(join(profile, 'SingletonSocket')));
    for (const name of ['SingletonSocket', 'SingletonCookie']) rmSync(join(folder, name), { force: true });
    rmdirSync(folder);
  } catch {
    // It ended in order, and has removed that itself.
  }
}

/**
 * Takes a profile back from the browser of a host that was killed. Such a browser may still be ending, and a new one
 * would only open a window in it. Call it only as the first instance: nobody else uses the profile then.
 */
export function freeProfile(profile: string): void {
  if (process.platform === 'win32') return;
  const lock = join(profile, 'SingletonLock');
  let holder = '';
  try {
    holder = readlinkSync(lock);
  } catch {
    return;
  }
  // The lock points to "<computer>-<process id>".
  const pid = Number(holder.slice(holder.lastIndexOf('-') + 1));
  if (pid > 1 && commandLine(pid).includes(`--user-data-dir=${profile}`)) {
    try {
      process.kill(-pid, 'SIGKILL');
    } catch {
      // It ended by itself meanwhile.
    }
  }
  removeSocketFolder(profile);
  for (const name of ['SingletonLock', 'SingletonSocket', 'SingletonCookie'])
    rmSync(join(profile, name), { force: true });
}
