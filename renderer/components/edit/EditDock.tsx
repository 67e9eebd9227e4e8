/*
 * Fills the general clip dock with the selected clip, its selected piece and the actions of the
 * Edit queue. A zoom lane is put inside it when the clip's zooms are on, and the dock's status
 * also takes a running export into account.
 */
import { useMemo } from 'react';
import { editDockState } from '../../lib/queue/clipDockState.ts';
import { zoomsOn } from '../../lib/zooms/zoomList.ts';
import { useClipSpans } from '../../store/captions/useClipCaptions.ts';
import { selectedClip } from '../../store/editor/queue.ts';
import { EDIT_ACTIONS, editZoomTarget } from '../../store/editor/trackActions.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { useRender } from '../../store/exports/useRender.ts';
import { ClipDock } from '../clipTrack/ClipDock.tsx';
import { ZoomLane } from '../timeline/lanes/ZoomLane.tsx';

/** The timeline of the selected clip of the Edit queue. */
export function EditDock() {
  const clip = useEditor(selectedClip);
  const selectedPieceId = useEditor((state) => state.selectedPieceId);
  const rendering = useRender((state) => state.exporting);
  const clipId = clip?.id;
  const { spans } = useClipSpans(clip);
  // Depends on the id alone, so edits to the clip keep the same target object; only another clip
  // gets a new one.
  const zoomTarget = useMemo(() => clipId && editZoomTarget(clipId), [clipId]);
  const { transport } = EDIT_ACTIONS.playback;
  return (
    <ClipDock
      mode="edit"
      clip={clip}
      selectedPieceId={selectedPieceId}
      actions={EDIT_ACTIONS}
      status={editDockState(clip, rendering)}
    >
      {clip && zoomTarget && zoomsOn(clip) && (
        <ZoomLane target={zoomTarget} zooms={clip.zooms ?? []} transport={transport} spans={spans} />
      )}
    </ClipDock>
  );
}
