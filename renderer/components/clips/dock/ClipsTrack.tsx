import { useEffect } from 'react';
import { subtractSpans } from '../../../../shared/cuts/spans.ts';
import { liveHighlightsOf } from '../../../lib/clips/highlights.ts';
import { detailWindow, timeToPx } from '../../../lib/timeline/viewWindow.ts';
import { playClipsFrom } from '../../../store/clips/clipsPlayback.ts';
import { CLIPS_CUT_TARGET } from '../../../store/clips/clipsTargets.ts';
import { selectedFramingKey, selectedOf } from '../../../store/clips/selectors.ts';
import { useClips } from '../../../store/clips/useClips.ts';
import { useDock } from '../../timeline/dockContext.ts';
import { CutHoles } from '../../timeline/holes/CutHoles.tsx';
import { TrackMedia } from '../../timeline/media/TrackMedia.tsx';
import { TrackRow } from '../../timeline/TrackRow.tsx';
import { ClipRegion } from './ClipRegion.tsx';
import styles from './ClipsDock.module.css';

/** The clip that the view last moved to. The track is made anew after each visit to another mode. */
let zoomedTo: string | null = null;

function Regions() {
  const { scale, window, durationSec, setWindow } = useDock();
  const highlights = useClips((state) => state.highlights);
  const selectedId = useClips((state) => selectedOf(state)?.id);
  // Names the recording too: the first clips of two recordings have the same id.
  const selectedKey = useClips(selectedFramingKey);

  // Only a new selection moves the view: it must stand still while an edge is dragged.
  useEffect(() => {
    if (selectedKey === zoomedTo) return;
    zoomedTo = selectedKey;
    const selected = selectedOf(useClips.getState());
    if (selected) setWindow(detailWindow(selected.start, selected.end, durationSec));
  }, [selectedKey, durationSec, setWindow]);

  const live = liveHighlightsOf(highlights);
  const between = live.length > 0 ? subtractSpans([[window.from, window.to]], live) : [];
  return (
    <>
      {between.map(([from, to], index) => (
        <i
          // biome-ignore lint/suspicious/noArrayIndexKey: a gap has no name, and moves with the edge beside it
          key={index}
          className={styles.shade}
          style={{ left: timeToPx(from, scale), width: (to - from) * scale.pxPerSec }}
        />
      ))}
      {live
        .filter(({ start, end }) => end >= window.from && start <= window.to)
        .map((highlight) => (
          <ClipRegion key={highlight.id} highlight={highlight} isSelected={highlight.id === selectedId} />
        ))}
    </>
  );
}

/** The recording's pictures and sound, its highlights, and the holes that cut words leave. */
export function ClipsTrack({ path }: { path: string }) {
  const { durationSec } = useDock();
  const words = useClips((state) => state.words);
  const edits = useClips((state) => state.wordEdits);
  const proxyPath = useClips((state) => (state.proxyPct === null ? state.proxyPath : null));
  return (
    <TrackRow data-track="clips">
      <div className={styles.media}>
        <TrackMedia path={path} proxyPath={proxyPath ?? undefined} durationSec={durationSec} />
      </div>
      <Regions />
      <CutHoles words={words} edits={edits} target={CLIPS_CUT_TARGET} onPlayFrom={playClipsFrom} />
    </TrackRow>
  );
}
