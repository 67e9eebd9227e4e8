/*
 * Gives the Edit mode's timeline its way into the editor store. The cut and zoom targets hold a
 * clip id, not a clip, and look the clip up in the queue at each read, so they see edits made
 * after they were created. Once the clip has left the queue, reads fall back to empty edits, no
 * zooms and a range of zero length.
 */
import { EMPTY_EDITS } from '../../../shared/records/words.ts';
import { probeDims } from '../../lib/media/probeDims.ts';
import { previewFrameOn } from '../../lib/player/previewFrameOn.ts';
import { getVideoEl } from '../../lib/player/videoElements.ts';
import type { CutTarget } from '../../lib/timeline/cutTarget.ts';
import type { ZoomTarget } from '../../lib/zooms/zoomTarget.ts';
import type { TrackActions } from '../queue/trackActions.ts';
import { editPlayback } from './editMode.ts';
import { editPieceTarget } from './pieceTarget.ts';
import { useEditor } from './useEditor.ts';

const editor = useEditor.getState;
const clipOf = (clipId: string) => editor().queue.find(({ id }) => id === clipId);

const editCutTarget = (clipId: string): CutTarget => ({
  edits: () => clipOf(clipId)?.wordEdits ?? EMPTY_EDITS,
  write: (next) => editor().writeWordEdits(clipId, next),
  begin: (label) => editor().beginEditorTrim(clipId, label),
  cancel: editor().cancelEditorTrim,
});

export const editZoomTarget = (clipId: string): ZoomTarget => ({
  zooms: () => clipOf(clipId)?.zooms ?? [],
  write: (next) => editor().writeZooms(clipId, next),
  edit: (next, label) => editor().editZooms(clipId, next, label),
  // The trim wins; without one the range runs from 0 to the source's length, or else the clip's
  // own: with only durationSec 42 it is 0 to 42.
  bounds() {
    const clip = clipOf(clipId);
    return clip?.trim ?? { start: 0, end: clip?.sourceDurationSec ?? clip?.durationSec ?? 0 };
  },
  async ensureDims() {
    const clip = clipOf(clipId);
    // Probes only while the size is unknown, and a probe without a result leaves the clip as it
    // was.
    const dims = clip && !clip.sourceDims && (await probeDims(clip.path));
    if (dims) editor().setSourceDims(clipId, dims);
  },
});

export const EDIT_ACTIONS: TrackActions = {
  playback: editPlayback,
  pieceTarget: editPieceTarget,
  cutTarget: editCutTarget,
  setWordEdits: (...change) => editor().setWordEdits(...change),
  previewFrame: (sourceSec) => previewFrameOn(editPlayback.transport, getVideoEl('edit'), sourceSec),
};
