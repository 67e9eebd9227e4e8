import { lumvex } from '../../../bridge/client.ts';
import { errorText } from '../../../shared/general/errorText.ts';
import type { ProjectMode, ProjectWriteResult } from '../../../shared/records/projectFile.ts';
import { createMediaTable } from '../../lib/projects/mediaTable.ts';
import { adapterOf } from '../../lib/projects/projectAdapter.ts';
import { buildDraft, fileText, projectWriteKey } from '../../lib/projects/projectDraft.ts';
import { keptBeside, NOT_READY, writeFailed } from '../../lib/projects/projectTexts.ts';
import { showToast } from '../shell/toast.ts';
import { lookFor } from './modeLooks.ts';
import { disarm, type ModeSave, saveOf } from './saveRecords.ts';
import { bindingOf, projectLog } from './useProject.ts';

const AUTOSAVE_DEBOUNCE_MS = 2000;
const PARTIAL_RETRIES = 5;

let saveElsewhere: (mode: ProjectMode) => void = () => {};

/** What the "Save As…" of a failed save runs. Set at the start: the commands themselves build on this file. */
export function setSaveElsewhere(run: (mode: ProjectMode) => void): void {
  saveElsewhere = run;
}

export const showNotReady = (mode: ProjectMode): void =>
  void showToast(adapterOf(mode)?.notReady?.() ?? NOT_READY);

/** Null when there is nothing new to write. `explicit`: the user asked for it. */
export function buildWrite(
  mode: ProjectMode,
  save: ModeSave,
  explicit: boolean,
): { key: string; json: string } | null {
  try {
    const media = createMediaTable(save.ids);
    const draft = buildDraft(mode, lookFor(mode).look, media);
    if (!draft) {
      if (explicit) showNotReady(mode);
      return null;
    }
    save.ids = media.ids();
    const key = projectWriteKey(draft);
    return explicit || save.force || key !== save.key ? { key, json: fileText(draft, key) } : null;
  } catch (error) {
    projectLog.warn(`project build failed: ${errorText(error)}`, { mode });
    return null;
  }
}

export async function sendWrite(
  mode: ProjectMode,
  handle: string,
  json: string,
): Promise<ProjectWriteResult> {
  try {
    const result = await lumvex().projectWrite(handle, json);
    if (!result.ok) projectLog.warn(`project write failed: ${result.reason}`, { mode });
    return result;
  } catch (error) {
    projectLog.warn(`project write threw: ${errorText(error)}`, { mode });
    return { ok: false, reason: 'io' };
  }
}

/** The host couldn't learn the owner or the Multi-cam plan in time. */
export function retryPartial(mode: ProjectMode, save: ModeSave): void {
  if (save.retries >= PARTIAL_RETRIES) {
    projectLog.warn(
      `the file is still partial after ${PARTIAL_RETRIES} retries; the next change writes it again`,
      { mode },
    );
    return;
  }
  save.force = true;
  if (save.timer === null) schedule(mode, AUTOSAVE_DEBOUNCE_MS * 2 ** save.retries++, true);
}

async function writeOnce(mode: ProjectMode, save: ModeSave, explicit: boolean): Promise<void> {
  const binding = bindingOf(mode);
  const write = binding && save === saveOf(mode) && buildWrite(mode, save, explicit);
  if (!write) return;
  save.force = false;
  save.key = write.key;
  const result = await sendWrite(mode, binding.handle, write.json);
  if (result.ok) {
    save.failing = false;
    save.failure.takeBack();
    if (result.keptAside) showToast(keptBeside(binding.name, result.keptAside), { tone: 'warn' });
    if (!result.partial) save.retries = 0;
    else if (save === saveOf(mode)) retryPartial(mode, save);
    return;
  }
  // "Save As" over the same file took this handle back, and has saved it.
  if (save !== saveOf(mode)) return;
  if (save.key === write.key) save.key = null;
  save.failing = true;
  if (result.reason === 'account-changed') return;
  // Whoever asks for a save gets an answer, also the same one again.
  if (explicit) save.failure.takeBack();
  save.failure.tell(writeFailed(result.reason, binding.name), {
    label: 'Save As…',
    run: () => saveElsewhere(mode),
  });
}

export function queueWrite(mode: ProjectMode, explicit = false): Promise<void> {
  const save = saveOf(mode);
  save.pending++;
  save.chain = save.chain
    .then(() => writeOnce(mode, save, explicit))
    .catch(() => {})
    .finally(() => save.pending--);
  return save.chain;
}

/** Sends out a waiting change as the mode is now, because its work is about to go in this very turn. */
export function writeLastState(mode: ProjectMode): void {
  const [binding, save] = [bindingOf(mode), saveOf(mode)];
  if (!binding) return;
  // After a failed write the file lacks changes too, and this is their last chance.
  const write = (disarm(save) || save.pending > 0 || save.failing) && buildWrite(mode, save, false);
  if (!write) return;
  // An undo may bring the work back, and the one before it what the file held until now.
  save.key = write.key;
  save.chain = save.chain.then(async () => {
    const result = await sendWrite(mode, binding.handle, write.json);
    if (!result.ok && save.key === write.key) save.key = null;
    if (!result.ok) showToast(writeFailed(result.reason, binding.name), { tone: 'warn' });
  });
}

export function schedule(mode: ProjectMode, delayMs = AUTOSAVE_DEBOUNCE_MS, retryOnly = false): void {
  const save = saveOf(mode);
  disarm(save);
  save.retryOnly = retryOnly;
  save.timer = setTimeout(() => {
    disarm(save);
    void queueWrite(mode);
  }, delayMs);
}
