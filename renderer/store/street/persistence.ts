import { lumvex } from '../../../bridge/client.ts';
import type { StreetProject } from '../../../shared/records/streetProject.ts';
import { sameSaved } from '../../lib/flush/sameSaved.ts';
import type { StreetSource } from '../../lib/street/cut/records.ts';
import { unsavedText } from '../shell/createAutosave.ts';
import { createStandingToast } from '../shell/toast.ts';
import { currentStreetProject } from './currentStreetProject.ts';
import { orNull } from './hostRuns.ts';
import { patchSource, street } from './streetState.ts';

const STREET_PERSIST_DEBOUNCE_MS = 600;

let timer: ReturnType<typeof setTimeout> | undefined;
/** A change waits, or its write failed. */
let isOwed = false;
let lastSave: Promise<void> = Promise.resolve();
const failure = createStandingToast();
/** The stored record that the open work came from or wrote. Any other is somebody's work, and is never written over. */
let own: { record: StreetProject | null } = { record: null };

/** Other work is open from now on: that of this record, or new work. */
export function takeOverRecord(record: StreetProject | null): void {
  own = { record };
}

export async function askHashes(sources: readonly StreetSource[]): Promise<void> {
  for (const { id, path } of sources) {
    const hash = await orNull(() => lumvex().clipsHash(path));
    patchSource(id, hash ? { hash, hashFailed: undefined } : { hashFailed: true });
  }
}

async function write(record: StreetProject | null, work: typeof own): Promise<void> {
  if (!record || sameSaved(record, work.record)) return;
  if (record.hash === work.record?.hash) await lumvex().streetSaveProject(record);
  else await lumvex().streetSaveProject(record, { aside: true });
  work.record = record;
}

async function save(): Promise<void> {
  await askHashes(street().sources.filter(({ hashFailed }) => hashFailed));
  await write(currentStreetProject(), own);
}

/** For work that is about to leave the store: by the time a save had its turn, it would find nothing. */
export function persistLeavingWork(): void {
  const [record, work] = [currentStreetProject(), own];
  lastSave = lastSave.then(() => write(record, work)).catch(() => {});
}

/** Saves after the save that is under way; never fails. */
export function persist(): Promise<void> {
  clearTimeout(timer);
  isOwed = false;
  lastSave = lastSave.then(save).then(failure.takeBack, (error: unknown) => {
    isOwed = true;
    failure.tell(unsavedText('these interviews', error));
  });
  return lastSave;
}

/** False while a change waits, its save has failed, or an interview can't be saved. */
export const isRecordSaved = (): boolean => !isOwed && !street().sources.some(({ hashFailed }) => hashFailed);

export function schedulePersist(): void {
  clearTimeout(timer);
  isOwed = true;
  timer = setTimeout(() => void persist(), STREET_PERSIST_DEBOUNCE_MS);
}

export async function flushStreet(): Promise<void> {
  await lastSave;
  if (isOwed || street().sources.some(({ hashFailed }) => hashFailed)) await persist();
}
