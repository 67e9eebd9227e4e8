import { realpathSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, join } from 'node:path';

/** Ubuntu ships Chromium as a snap; its script in /usr/bin only starts that. */
function isSnap(program: string): boolean {
  try {
    return program.startsWith('/snap/') || basename(realpathSync(program)) === 'snap';
  } catch {
    return false;
  }
}

/** Where a browser may keep a profile: a snap can't write into the hidden folders of a home. */
export const profileFolder = (program: string, userData: string, name: string): string =>
  isSnap(program) ? join(homedir(), 'snap/chromium/common', basename(userData), name) : join(userData, name);
