/*
 * Connects the shared clip timeline to the Folder batch: the selected clip, its selected piece and
 * the bulk edit actions. The status is derived from the number of clips, the selected one and
 * whether a batch is running.
 */
import { selectedBulkClip } from '../../lib/folder/bulkClip.ts';
import { folderDockState } from '../../lib/folder/folderDockState.ts';
import { BULK_ACTIONS } from '../../store/folder/trackActions.ts';
import { useBulk } from '../../store/folder/useBulk.ts';
import { ClipDock } from '../clipTrack/ClipDock.tsx';

/** The timeline of the batch's video on stage. */
export function FolderDock() {
  const clip = useBulk(selectedBulkClip);
  const count = useBulk((state) => state.clips.length);
  const selectedPieceId = useBulk((state) => state.selectedPieceId);
  const running = useBulk((state) => state.running);
  const status = folderDockState(count, clip, running);
  return (
    <ClipDock
      mode="bulk"
      clip={clip}
      selectedPieceId={selectedPieceId}
      actions={BULK_ACTIONS}
      status={status}
    />
  );
}
