import { bounded } from '../../../shared/general/bounded.ts';
import { PROJECT_MODES, type ProjectMode } from '../../../shared/records/projectFile.ts';
import { modeHasWork } from '../../lib/projects/projectAdapter.ts';
import { awaitsChange, disarm, saveOf } from './saveRecords.ts';
import { bindingOf, projectLog } from './useProject.ts';
import { queueWrite } from './writes.ts';

const WRITE_WAIT_MS = 10_000;
const FLUSH_PASSES = 4;

/** Also after a failed write: the disk may have room again, and the window may be about to close. */
function writeWhatWaits(mode: ProjectMode): Promise<void> {
  const save = saveOf(mode);
  return disarm(save) || (save.failing && save.pending === 0) ? queueWrite(mode) : save.chain;
}

async function flushOnce(): Promise<void> {
  for (let pass = 0; pass < FLUSH_PASSES; pass++) {
    const tails = PROJECT_MODES.map(writeWhatWaits);
    await Promise.all(tails);
    const atRest = (mode: ProjectMode, index: number) =>
      !awaitsChange(saveOf(mode)) && saveOf(mode).chain === tails[index];
    if (PROJECT_MODES.every(atRest)) return;
  }
  projectLog.warn(`flush: writes were still arriving after ${FLUSH_PASSES} passes`);
}

let flushing = Promise.resolve();

/** Writes every change that waits, and those that come meanwhile. */
export function flushNow(): Promise<void> {
  flushing = flushing.then(flushOnce);
  return flushing;
}

/** A disk that doesn't answer must not lock the File commands for good. */
export async function waitBounded(write: Promise<void>, label: string): Promise<void> {
  if (
    await bounded(
      write.then(() => true),
      WRITE_WAIT_MS,
      false,
    )
  )
    return;
  projectLog.warn(
    `${label}: no answer after ${WRITE_WAIT_MS} ms; File commands are free again, the write keeps its place`,
  );
}

/** Whether the mode's file holds its work. */
export function isSaved(mode: ProjectMode): boolean {
  const save = saveOf(mode);
  return (
    bindingOf(mode) !== null &&
    !awaitsChange(save) &&
    save.pending === 0 &&
    !save.failing &&
    save.key !== null
  );
}

/** Framing and captions arrive by themselves, also during a write; the work would then pass for unsaved. */
async function writeUntilAtRest(mode: ProjectMode): Promise<void> {
  for (let pass = 0; pass < FLUSH_PASSES; pass++) {
    await writeWhatWaits(mode);
    const save = saveOf(mode);
    if (!awaitsChange(save) && save.pending === 0) return;
  }
}

/** Answers whether the mode's file now holds its work. */
export async function flushMode(mode: ProjectMode): Promise<boolean> {
  await waitBounded(writeUntilAtRest(mode), `flush ${mode}`);
  return isSaved(mode);
}

export const hasUnsavedWork = async (mode: ProjectMode): Promise<boolean> =>
  modeHasWork(mode) && !(await flushMode(mode));
