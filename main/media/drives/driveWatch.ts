import { stat, statfs } from 'node:fs/promises';
import { dirname } from 'node:path';
import { bounded } from '../../../shared/general/bounded.ts';
import { createSingleFlight } from '../../../shared/general/singleFlight.ts';

/** A hard disk that sleeps takes nearly as long to wake up. */
const SILENT_MS = 12_000;

/** False for a file whose drive doesn't answer; whether the file exists is another question. */
export type DriveAnswers = (path: string) => Promise<boolean>;

/**
 * The system tells of files from memory, also seconds after their drive has fallen silent; only the drive itself knows
 * its free space. Looking at the file wakes a sleeping disk.
 */
async function askDrive(path: string): Promise<void> {
  // In turn: each question to a silent drive keeps one of the process's few file threads.
  await statfs(dirname(path)).catch(() => {});
  await stat(path);
}

export function createDriveWatch({ limitMs = SILENT_MS, ask = askDrive } = {}) {
  const silent = new Set<string>();
  // One question for each folder: whoever asks meanwhile goes on in the order in which he came.
  const questions = createSingleFlight<boolean>();

  const answers: DriveAnswers = async (path) => {
    const folder = dirname(path);
    if (silent.has(folder)) return false;
    const answer = questions.run(folder, () =>
      ask(path).then(
        () => true,
        () => true,
      ),
    );
    if (await bounded(answer, limitMs, false)) return true;
    silent.add(folder);
    void answer.then(() => silent.delete(folder));
    return false;
  };
  return answers;
}
