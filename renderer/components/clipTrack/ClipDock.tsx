/*
 * Puts together the timeline dock for one clip: it works out the length of the finished video from
 * the clip and its cuts, then stacks the text lanes, the caller's own lanes and the track. Without
 * a clip the dock still stands, with the caller's lanes but no toolbar, text lanes or track.
 */
import type { ReactNode } from 'react';
import { scrubPauses } from '../../lib/modes/modeActions.ts';
import type { EditVariant } from '../../lib/modes/steps.ts';
import { clipCuts } from '../../lib/pieces/clipCuts.ts';
import { clipDockFigures } from '../../lib/pieces/clipDockFigures.ts';
import type { DockStatus } from '../../lib/timeline/dockStatus.ts';
import { usePreview } from '../../store/previews/usePreview.ts';
import type { TrackActions, TrackClip } from '../../store/queue/trackActions.ts';
import { TimelineDock } from '../timeline/TimelineDock.tsx';
import { EditTextLanes } from './EditTextLanes.tsx';
import { EditToolbar } from './EditToolbar.tsx';
import { EditTrack } from './EditTrack.tsx';

interface ClipDockProps {
  mode: EditVariant;
  clip: TrackClip | null;
  selectedPieceId: string | null;
  actions: TrackActions;
  status: DockStatus;
  /** Further lanes, above the track. */
  children?: ReactNode;
}

/** The dock of a mode that edits one clip at a time; its timeline is the clip's finished video. */
export function ClipDock({ mode, clip, selectedPieceId, actions, status, children }: ClipDockProps) {
  // With no clip the selector gives null, so the optional reads below come out undefined instead
  // of throwing.
  const preview = usePreview((state) => clip && state.byClip[clip.id]);
  // The cuts are part of the figures because the dock counts in finished time, not in the time of
  // the source.
  const { durationSec, cacheKey } = clipDockFigures(
    mode,
    clip,
    clipCuts(preview?.words, clip?.wordEdits, preview?.fillerWords),
  );
  return (
    <TimelineDock
      source={{ durationSec, cacheKey, status }}
      playback={actions.playback}
      pausesOnScrub={scrubPauses(mode)}
      hasLanes
      kept="last"
      tools={clip && <EditToolbar clip={clip} actions={actions} />}
    >
      {clip && <EditTextLanes clip={clip} actions={actions} />}
      {children}
      {clip && <EditTrack clip={clip} selectedPieceId={selectedPieceId} actions={actions} />}
    </TimelineDock>
  );
}
