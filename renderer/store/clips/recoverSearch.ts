import { hostExtras, lumvex } from '../../../bridge/client.ts';
import { without } from '../../../shared/general/without.ts';
import type { ClipsAnalysis } from '../../../shared/records/renderJob.ts';
import { buildClipsRecord, readClipsRecord } from '../../lib/clips/clipsRecord.ts';
import { mergeFound } from '../../lib/clips/mergeFound.ts';
import { owesClips, type SearchedRecording } from '../../lib/runs/openJobs.ts';
import { endSearch } from '../runs/endJob.ts';
import type { GetClips } from './clipsState.ts';

export async function readAnalysis(file: string): Promise<ClipsAnalysis> {
  const found = await lumvex().clipsReadAnalysis(file);
  if (!Array.isArray(found.highlights)) throw new Error('no highlights');
  return found;
}

/** Null when it is gone for good. */
async function resultOf(jobId: string): Promise<ClipsAnalysis | null> {
  const file = await hostExtras().clipsResultOf(jobId);
  return file === null ? null : readAnalysis(file).catch(() => null);
}

async function recover(
  clips: GetClips,
  jobId: string,
  recording: SearchedRecording,
): Promise<'kept' | 'gone'> {
  const { hash, path } = recording;
  const found = await resultOf(jobId);
  if (!found) {
    await endSearch(jobId);
    return 'gone';
  }
  await clips().whenOpened();
  if (clips().hash === hash) {
    // Its store would write the record without them, after their job has ended.
    clips().takeFound(found);
    await clips().keepFound(jobId);
    if (owesClips(jobId)) throw new Error('the record of the open recording could not be saved');
    return 'kept';
  }
  const record = (await lumvex().clipsLoadProject(hash)) ?? null;
  const saved = readClipsRecord(record ?? {});
  const { changed, droppedIds } = mergeFound(saved, found);
  const fields = { ...saved, ...changed };
  const kept = {
    source: record?.source ?? { path, hash, durationSec: recording.durationSec },
    proxyPath: record?.proxyPath ?? null,
    layouts: fields.savedLayouts,
    framing: without(record?.framing ?? {}, droppedIds),
  };
  await lumvex().clipsSaveProject(buildClipsRecord(fields, kept, new Date().toISOString()));
  await endSearch(jobId);
  // The recording may have been read for opening just before it was saved.
  await clips().whenOpened();
  if (clips().hash === hash && clips().runSeq < fields.runSeq) clips().takeFound(found);
  return 'kept';
}

let last: Promise<unknown> = Promise.resolve();

/** One after another: two searches of a recording would each write back the record without the other's clips. */
export function recoverSearch(...search: Parameters<typeof recover>): ReturnType<typeof recover> {
  const asked = last.then(() => recover(...search));
  last = asked.catch(() => {});
  return asked;
}
