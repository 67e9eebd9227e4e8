/*
 * Connects the clip selected in the Edit queue and the Edit actions to the clip transcript, or
 * asks for a video when none is selected.
 */
import { selectedClip } from '../../store/editor/queue.ts';
import { EDIT_ACTIONS } from '../../store/editor/trackActions.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { ClipTranscript } from '../clipTrack/ClipTranscript.tsx';
import { TranscriptEmpty } from '../transcript/TranscriptEmpty.tsx';

export function EditTranscript() {
  const clip = useEditor(selectedClip);
  if (!clip) return <TranscriptEmpty text="Pick a video to see what was said in it." />;
  return <ClipTranscript clip={clip} actions={EDIT_ACTIONS} noun="clip" />;
}
