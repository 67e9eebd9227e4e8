import { lumvex } from '../../../bridge/client.ts';
import { bounded } from '../../../shared/general/bounded.ts';
import { errorText } from '../../../shared/general/errorText.ts';
import type { ProjectMode, ProjectWriteResult } from '../../../shared/records/projectFile.ts';
import { createMediaTable } from '../../lib/projects/mediaTable.ts';
import { adapterOf } from '../../lib/projects/projectAdapter.ts';
import { buildDraft, fileText, projectWriteKey } from '../../lib/projects/projectDraft.ts';
import { keptBeside, NOT_READY, type WriteTrouble, writeFailed } from '../../lib/projects/projectTexts.ts';
import { showToast } from '../shell/toast.ts';
import { lookFor } from './modeLooks.ts';
import { disarm, type ProjectBinding } from './projectBinding.ts';
import { bindingOf, projectLog } from './useProject.ts';

const AUTOSAVE_DEBOUNCE_MS = 2000;
const PARTIAL_RETRIES = 5;
const WRITE_WAIT_MS = 10_000;

let saveElsewhere: (mode: ProjectMode) => void = () => {};

/** What the "Save As…" of a failed save runs. Set at the start: the commands themselves build on this file. */
export function setSaveElsewhere(run: (mode: ProjectMode) => void): void {
  saveElsewhere = run;
}

export const showNotReady = (mode: ProjectMode): void =>
  void showToast(adapterOf(mode)?.notReady?.() ?? NOT_READY);

/** False once the mode has let go of the file: its work then is no longer that of the file. */
const isBound = (binding: ProjectBinding): boolean => bindingOf(binding.mode) === binding;

/** Null when there is nothing new to write. `explicit`: the user asked for it. */
function buildWrite(binding: ProjectBinding, explicit: boolean): { key: string; json: string } | null {
  const { mode } = binding;
  try {
    const media = createMediaTable(binding.ids);
    const draft = buildDraft(mode, lookFor(mode).look, media);
    if (!draft) {
      if (explicit) showNotReady(mode);
      return null;
    }
    binding.ids = media.ids();
    const key = projectWriteKey(draft);
    return explicit || binding.force || key !== binding.key ? { key, json: fileText(draft, key) } : null;
  } catch (error) {
    projectLog.warn(`project build failed: ${errorText(error)}`, { mode });
    return null;
  }
}

async function sendWrite({ mode, handle }: ProjectBinding, json: string): Promise<ProjectWriteResult> {
  try {
    const result = await lumvex().projectWrite(handle, json);
    if (!result.ok) projectLog.warn(`project write failed: ${result.reason}`, { mode });
    return result;
  } catch (error) {
    projectLog.warn(`project write threw: ${errorText(error)}`, { mode });
    return { ok: false, reason: 'io' };
  }
}

function tellFailure({ mode, name, failure }: ProjectBinding, reason: WriteTrouble, explicit: boolean): void {
  // Whoever asks for a save gets an answer, also the same one again.
  if (explicit) failure.takeBack();
  failure.tell(writeFailed(reason, name), { label: 'Save As…', run: () => saveElsewhere(mode) });
}

/** The host couldn't learn the owner or the Multi-cam plan in time. */
export function retryPartial(binding: ProjectBinding): void {
  if (binding.retries >= PARTIAL_RETRIES) {
    projectLog.warn(
      `the file is still partial after ${PARTIAL_RETRIES} retries; the next change writes it again`,
      { mode: binding.mode },
    );
    return;
  }
  binding.force = true;
  if (binding.timer === null) schedule(binding, AUTOSAVE_DEBOUNCE_MS * 2 ** binding.retries++, true);
}

async function writeOnce(binding: ProjectBinding, explicit: boolean): Promise<void> {
  const write = isBound(binding) && buildWrite(binding, explicit);
  if (!write) return;
  binding.force = false;
  binding.key = write.key;
  const result = await sendWrite(binding, write.json);
  if (result.ok) {
    binding.failing = false;
    binding.failure.takeBack();
    if (result.keptAside) showToast(keptBeside(binding.name, result.keptAside), { tone: 'warn' });
    if (!result.partial) binding.retries = 0;
    else if (isBound(binding)) retryPartial(binding);
    return;
  }
  // "Save As" over the same file took this handle back, and has saved it.
  if (!isBound(binding)) return;
  if (binding.key === write.key) binding.key = null;
  binding.failing = true;
  if (result.reason !== 'account-changed') tellFailure(binding, result.reason, explicit);
}

/** The files that are being written, also those that no mode is bound to any more. */
const beingWritten = new Set<ProjectBinding>();

/** Ends with the write, or as soon as anybody has found that the file's disk doesn't answer. */
const untilSilent = ({ waiting }: ProjectBinding, write: Promise<void>): Promise<void> =>
  new Promise((resolve) => {
    waiting.add(resolve);
    void write.finally(() => {
      waiting.delete(resolve);
      resolve();
    });
  });

export const writesUnderWay = (): Promise<void>[] =>
  [...beingWritten].filter(({ isSilent }) => !isSilent).map((binding) => untilSilent(binding, binding.queue));

function enqueue(binding: ProjectBinding, write: () => Promise<void>): Promise<void> {
  binding.pending++;
  beingWritten.add(binding);
  binding.queue = binding.queue
    .then(write)
    .catch(() => {})
    .finally(() => {
      binding.isSilent = false;
      if (--binding.pending === 0) beingWritten.delete(binding);
    });
  return binding.queue;
}

export const queueWrite = (binding: ProjectBinding, explicit = false): Promise<void> =>
  enqueue(binding, () => writeOnce(binding, explicit));

/** A disk that doesn't answer must not lock the File commands for good. Answers whether the write has ended. */
export async function waitBounded(write: Promise<unknown>, label: string): Promise<boolean> {
  const hasEnded = await bounded(
    write.then(() => true),
    WRITE_WAIT_MS,
    false,
  );
  if (!hasEnded)
    projectLog.warn(
      `${label}: no answer after ${WRITE_WAIT_MS} ms; File commands are free again, the write keeps its place`,
    );
  return hasEnded;
}

/** Waits for writes of the file, but not again for a disk that doesn't answer. */
export async function waitForDisk(
  binding: ProjectBinding,
  write: Promise<void>,
  label: string,
): Promise<void> {
  if (binding.isSilent || (await waitBounded(untilSilent(binding, write), label))) return;
  binding.isSilent = true;
  // Who began to wait later would else keep the File commands, and the "Save As…" of the message would do nothing.
  for (const free of binding.waiting) free();
}

/** Writes the file, and says so when its disk doesn't answer. */
export async function writeNow(binding: ProjectBinding, explicit = false): Promise<void> {
  disarm(binding);
  await waitForDisk(binding, queueWrite(binding, explicit), `save ${binding.mode}`);
  if (binding.isSilent && isBound(binding)) tellFailure(binding, 'silent', explicit);
}

/** Sends out a waiting change as the mode is now, because its work is about to go in this very turn. */
export function writeLastState(mode: ProjectMode): void {
  const binding = bindingOf(mode);
  if (!binding) return;
  // After a failed write the file lacks changes too, and this is their last chance.
  const isOwed = disarm(binding) || binding.pending > 0 || binding.failing;
  const write = isOwed && buildWrite(binding, false);
  if (!write) return;
  // An undo may bring the work back, and the one before it what the file held until now.
  binding.key = write.key;
  const tell = (reason: WriteTrouble) => showToast(writeFailed(reason, binding.name), { tone: 'warn' });
  const sent = enqueue(binding, async () => {
    const result = await sendWrite(binding, write.json);
    if (!result.ok && binding.key === write.key) binding.key = null;
    if (!result.ok) tell(result.reason);
  });
  void waitBounded(sent, `last save ${mode}`).then((hasEnded) => hasEnded || tell('silent'));
}

export function schedule(binding: ProjectBinding, delayMs = AUTOSAVE_DEBOUNCE_MS, retryOnly = false): void {
  disarm(binding);
  binding.retryOnly = retryOnly;
  binding.timer = setTimeout(() => void writeNow(binding), delayMs);
}
