import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { modeHasWork } from '../../lib/projects/projectAdapter.ts';
import { awaitsChange, disarm, type ProjectBinding } from './projectBinding.ts';
import { bindingOf, openBindings, projectLog } from './useProject.ts';
import { queueWrite, waitForDisk, writesUnderWay } from './writes.ts';

const FLUSH_PASSES = 4;

/** Also after a failed write: the disk may have room again, and the window may be about to close. */
function writeWhatWaits(binding: ProjectBinding): Promise<void> {
  return disarm(binding) || (binding.failing && binding.pending === 0) ? queueWrite(binding) : binding.queue;
}

/** Writes every change that waits, and those that come meanwhile. */
export async function flushNow(): Promise<void> {
  for (let pass = 0; pass < FLUSH_PASSES; pass++) {
    for (const binding of openBindings()) void writeWhatWaits(binding);
    await Promise.all(writesUnderWay());
    if (writesUnderWay().length === 0 && !openBindings().some(awaitsChange)) return;
  }
  projectLog.warn(`flush: writes were still arriving after ${FLUSH_PASSES} passes`);
}

/** Whether the mode's file holds its work. */
export function isSaved(mode: ProjectMode): boolean {
  const binding = bindingOf(mode);
  return (
    binding !== null &&
    !awaitsChange(binding) &&
    binding.pending === 0 &&
    !binding.failing &&
    binding.key !== null
  );
}

/** Framing and captions arrive by themselves, also during a write; the work would then pass for unsaved. */
async function writeUntilAtRest(binding: ProjectBinding): Promise<void> {
  for (let pass = 0; pass < FLUSH_PASSES; pass++) {
    await writeWhatWaits(binding);
    if (!awaitsChange(binding) && binding.pending === 0) return;
  }
}

/** Answers whether the mode's file now holds its work. */
export async function flushMode(mode: ProjectMode): Promise<boolean> {
  const binding = bindingOf(mode);
  if (binding) await waitForDisk(binding, writeUntilAtRest(binding), `flush ${mode}`);
  return isSaved(mode);
}

export const hasUnsavedWork = async (mode: ProjectMode): Promise<boolean> =>
  modeHasWork(mode) && !(await flushMode(mode));
