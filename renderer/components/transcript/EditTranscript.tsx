/*
 * Decides what the transcript pane shows for the clip on stage, with one component for the edit
 * queue and one for the folder. Both go through the same order: no clip, a clip without a length,
 * then the transcript with the preview found under the clip's id.
 */
import { selectedBulkClip } from '../../lib/folder/bulkClip.ts';
import { UNREADABLE } from '../../lib/queue/unreadable.ts';
import { editPlayback } from '../../store/editor/editMode.ts';
import { selectedClip } from '../../store/editor/queue.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { bulkPlayback } from '../../store/folder/bulkMode.ts';
import { useBulk } from '../../store/folder/useBulk.ts';
import { usePreview } from '../../store/previews/usePreview.ts';
import { ClipTranscript } from './ClipTranscript.tsx';
import { TranscriptEmpty } from './TranscriptEmpty.tsx';

export function EditTranscript() {
  const clip = useEditor(selectedClip);
  const preview = usePreview((state) => clip && state.byClip[clip.id]);
  if (!clip) return <TranscriptEmpty text="Pick a video to see what was said in it." />;
  // Tested before the preview is looked at, so that such a clip doesn't show the text for one that
  // is still being listened to.
  if (clip.durationSec <= 0) return <TranscriptEmpty text={UNREADABLE} />;
  return <ClipTranscript mode="edit" noun="clip" preview={preview} playback={editPlayback} />;
}

export function FolderTranscript() {
  const clip = useBulk(selectedBulkClip);
  const preview = usePreview((state) => clip && state.byClip[clip.id]);
  if (!clip) return <TranscriptEmpty text="Add a folder of videos to read what was said in them." />;
  if (clip.durationSec <= 0) return <TranscriptEmpty text={UNREADABLE} />;
  return <ClipTranscript mode="bulk" noun="video" preview={preview} playback={bulkPlayback} />;
}
