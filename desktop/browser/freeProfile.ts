import { execFileSync } from 'node:child_process';
import { readlinkSync, rmSync } from 'node:fs';
import { join } from 'node:path';

/** The command line of a running process, or the empty text. */
function commandLine(pid: number): string {
  try {
    return execFileSync('ps', ['-ww', '-o', 'args=', '-p', String(pid)], { encoding: 'utf8' });
  } catch {
    return '';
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
  for (const name of ['SingletonLock', 'SingletonSocket', 'SingletonCookie'])
    rmSync(join(profile, name), { force: true });
}
