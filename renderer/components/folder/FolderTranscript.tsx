/*
 * Shows the transcript of the batch's selected video with the bulk edit actions, or a prompt to
 * add a folder when no video is selected.
 */
import { selectedBulkClip } from '../../lib/folder/bulkClip.ts';
import { BULK_ACTIONS } from '../../store/folder/trackActions.ts';
import { useBulk } from '../../store/folder/useBulk.ts';
import { ClipTranscript } from '../clipTrack/ClipTranscript.tsx';
import { TranscriptEmpty } from '../transcript/TranscriptEmpty.tsx';

export function FolderTranscript() {
  const clip = useBulk(selectedBulkClip);
  if (!clip) return <TranscriptEmpty text="Add a folder of videos to read what was said in them." />;
  return <ClipTranscript clip={clip} actions={BULK_ACTIONS} noun="video" />;
}
