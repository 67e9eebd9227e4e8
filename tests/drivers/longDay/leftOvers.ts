import { readdirSync, readFileSync } from 'node:fs';
import { CLIPS_FOLDER_PREFIX } from '../../../main/engine/workFolders.ts';
import type { ExportWindow } from '../window/exportWindow.ts';

const readOrNothing = (path: string): string => {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    return '';
  }
};

/** The commands of everything that the app or its backend started, known by the temporary folder they inherit. Linux only. */
export const processesOf = (desk: ExportWindow): string[] =>
  readdirSync('/proc')
    .filter(
      (pid) =>
        /^\d+$/.test(pid) && readOrNothing(`/proc/${pid}/environ`).includes(`TMPDIR=${desk.at('tmp')}\0`),
    )
    .map((pid) => readOrNothing(`/proc/${pid}/cmdline`).replaceAll('\0', ' '));

/** Engines and tools at work. An engine that waits for the next job is none. */
export const workersOf = (desk: ExportWindow): string[] =>
  processesOf(desk).filter(
    (command) => /^\S*ff(mpeg|probe) |engine\.mjs/.test(command) && !command.includes('--warm'),
  );

/** What is in the temporary folder, and half-written files anywhere. A search's folder stays for the next search. */
export function leftOverFiles(desk: ExportWindow): string[] {
  const all = readdirSync(desk.at(), { recursive: true, encoding: 'utf8' });
  return all.filter((path) => {
    if (path.startsWith('data/browser/')) return false;
    if (/\.(part|partial|tmp|stale)\b|\/job\.json$/.test(path)) return true;
    // The system's sound library keeps a folder there when it has no other place.
    if (path.startsWith('tmp/pulse-')) return false;
    return /^tmp\/[^/]+$/.test(path) && !path.startsWith(`tmp/${CLIPS_FOLDER_PREFIX}`);
  });
}
