import { lumvex } from '../../../bridge/client.ts';
import type { StreetProject } from '../../../shared/records/streetProject.ts';
import { newPieceId } from '../../lib/pieces/pieces.ts';
import type { DroppedSource, StreetSource } from '../../lib/street/cut/records.ts';
import { heardStatus } from '../../lib/street/hearing.ts';
import { ensureFraming, reopenFraming } from './framing/ensureFraming.ts';
import { startFaceScan, transcribeAll } from './hearings.ts';
import { orNull } from './hostRuns.ts';
import { addSources, startOver } from './interviews.ts';
import { syncAddedFollows } from './people/addedFollows.ts';
import { takeOverRecord } from './persistence.ts';
import { mintId, street } from './streetState.ts';
import { useFaceScan } from './useFaceScan.ts';

const placedByHand = ({ handEdited, unjudged }: StreetProject, hash: string): boolean | 'unknown' =>
  !handEdited || unjudged?.includes(hash) ? 'unknown' : handEdited.includes(hash);

/** Replaces the open work by the project that was saved with this file as its first interview, if there is one. */
export async function restore(path: string, { autoTranscribe = true } = {}): Promise<boolean> {
  const fileHash = await orNull(() => lumvex().clipsHash(path));
  const record = fileHash && (await orNull(() => lumvex().streetLoadProject(fileHash)));
  if (!record || record.sources.length === 0) return false;

  const sources = record.sources.map(({ heard, ...saved }): StreetSource & { hash: string } => ({
    ...saved,
    id: mintId(saved.name),
    // The file may have been moved since.
    path: saved.hash === fileHash ? path : saved.path,
    status: heard || saved.words.length > 0 ? heardStatus(saved.durationSec) : 'pending',
  }));
  const timeline = record.timeline.flatMap(({ sourceHash, start, end }) => {
    const source = sources.find(({ hash }) => hash === sourceHash);
    return source ? { id: newPieceId(), sourceId: source.id, start, end } : [];
  });
  startOver({ sources, timeline, people: record.people, whoTalks: record.whoTalks ?? 'auto' });
  takeOverRecord(record);

  for (const { id, hash } of sources) {
    const [layout, scan] = [record.layouts?.[hash], record.scans?.[hash]];
    if (layout) reopenFraming(id, layout, placedByHand(record, hash));
    void ensureFraming(id);
    if (scan) useFaceScan.getState().seed(id, scan);
    else startFaceScan(id);
  }
  syncAddedFollows();
  if (autoTranscribe) void transcribeAll();
  return true;
}

let lastDrop: Promise<unknown> = Promise.resolve();

/** Into an empty mode, the first file brings its saved project back. */
export function dropSources(items: readonly DroppedSource[]): Promise<void> {
  // One after another: a project that is still being read would replace what the next drop adds.
  const drop = lastDrop.then(async () => {
    const isReopened = street().sources.length === 0 && items[0] && (await restore(items[0].path));
    if (!isReopened) addSources(items);
  });
  lastDrop = Promise.allSettled([drop]);
  return drop;
}
