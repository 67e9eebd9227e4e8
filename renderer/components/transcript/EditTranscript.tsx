import { selectedBulkClip } from '../../lib/folder/bulkClip.ts';
import { editPlayback } from '../../store/editor/editMode.ts';
import { bulkPlayback, useBulk } from '../../store/useBulk.ts';
import { useEditor } from '../../store/useEditor.ts';
import { usePreview } from '../../store/usePreview.ts';
import { ClipTranscript } from './ClipTranscript.tsx';
import { TranscriptEmpty } from './TranscriptEmpty.tsx';

export function EditTranscript() {
  const id = useEditor((state) => state.selectedClipId);
  const preview = usePreview((state) => (id === null ? undefined : state.byClip[id]));
  if (id === null) return <TranscriptEmpty text="Pick a video to see what was said in it." />;
  return <ClipTranscript mode="edit" noun="clip" preview={preview} playback={editPlayback} />;
}

export function FolderTranscript() {
  const id = useBulk((state) => selectedBulkClip(state)?.id);
  const preview = usePreview((state) => (id === undefined ? undefined : state.byClip[id]));
  if (id === undefined)
    return <TranscriptEmpty text="Add a folder of videos to read what was said in them." />;
  return <ClipTranscript mode="bulk" noun="video" preview={preview} playback={bulkPlayback} />;
}
