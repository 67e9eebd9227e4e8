import { hostExtras, lumvex } from '../../../bridge/client.ts';
import { without } from '../../../shared/general/without.ts';
import type { ClipsAnalysis } from '../../../shared/records/renderJob.ts';
import { buildClipsRecord, readClipsRecord } from '../../lib/clips/clipsRecord.ts';
import { mergeFound } from '../../lib/clips/mergeFound.ts';
import type { SearchedRecording } from '../../lib/runs/openJobs.ts';
import type { GetClips } from './clipsState.ts';

export async function readAnalysis(file: string): Promise<ClipsAnalysis> {
  const found = await lumvex().clipsReadAnalysis(file);
  if (!Array.isArray(found.highlights)) throw new Error('no highlights');
  return found;
}

export async function recoverSearch(
  clips: GetClips,
  jobId: string,
  recording: SearchedRecording,
): Promise<void> {
  const { hash, path } = recording;
  const file = await hostExtras().clipsResultOf(jobId);
  if (!file) throw new Error('the result of the search is gone');
  const found = await readAnalysis(file);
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
  // The recording may be open, or was read for that just before it was saved.
  await clips().whenOpened();
  if (clips().hash === hash && clips().runSeq < fields.runSeq) clips().takeFound(found);
}
