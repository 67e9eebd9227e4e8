import { useShallow } from 'zustand/react/shallow';
import { clipsDockState } from '../../../lib/clips/clipsDockState.ts';
import { windowCacheKey } from '../../../lib/timeline/rememberedViews.ts';
import { clipsPlayback } from '../../../store/clips/clipsPlayback.ts';
import { useClips } from '../../../store/clips/useClips.ts';
import { TimelineDock } from '../../timeline/TimelineDock.tsx';
import { ClipsLanes, ClipsTextLanes, ClipsZoomLane } from './ClipsLanes.tsx';
import { ClipsOverview } from './ClipsOverview.tsx';
import { ClipsToolbar } from './ClipsToolbar.tsx';
import { ClipsTrack } from './ClipsTrack.tsx';

/** The timeline of the whole recording. */
export function ClipsDock() {
  const path = useClips((state) => state.sourcePath);
  const durationSec = useClips((state) => state.durationSec);
  const status = useClips(
    useShallow(({ analysis, highlights, exporting }) =>
      clipsDockState({
        hasSource: path !== null,
        durationSec,
        analysing: analysis.status === 'running',
        highlightCount: highlights.length,
        exporting,
      }),
    ),
  );
  return (
    <TimelineDock
      source={{ durationSec, status, cacheKey: windowCacheKey({ mode: 'clips', source: path, durationSec }) }}
      playback={clipsPlayback}
      hasLanes
      tools={<ClipsToolbar />}
      overview={<ClipsOverview />}
    >
      <ClipsTextLanes />
      <ClipsZoomLane />
      {path && <ClipsTrack path={path} />}
      <ClipsLanes />
    </TimelineDock>
  );
}
