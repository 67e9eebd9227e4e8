import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Why the app can't keep anything in its folder, as a sentence for the user; null when it can. */
export function userDataProblem(folder: string): string | null {
  const probe = join(folder, `.write-test-${process.pid}`);
  try {
    mkdirSync(folder, { recursive: true });
    writeFileSync(probe, '');
    rmSync(probe);
    return null;
  } catch {
    return `Tessary can't write to its folder ${folder}. Make sure that you may write there and that the disk isn't full, then start Tessary again.`;
  }
}
