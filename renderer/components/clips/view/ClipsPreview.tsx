import { useMemo } from 'react';
import type { Highlight } from '../../../../shared/records/clipsProject.ts';
import { activeAt } from '../../../lib/captions/captionClock.ts';
import { videoTitle } from '../../../lib/clips/clipTitles.ts';
import { clipsPreviewTimeline } from '../../../lib/jobs/clipsFraming.ts';
import { useCaptionTime } from '../../../store/captions/useCaptionTime.ts';
import { framingKeyOf, selectedOf } from '../../../store/clips/selectors.ts';
import { useClips } from '../../../store/clips/useClips.ts';
import { useClipsCaptions } from '../../../store/clips/useClipsCaptions.ts';
import { useSelectedHoles } from '../../../store/clips/useSelectedHoles.ts';
import { useEditor } from '../../../store/editor/useEditor.ts';
import { useLayoutDoc } from '../../../store/framing/useLayoutDoc.ts';
import { useReframe } from '../../../store/previews/useReframe.ts';
import { useVideoEl } from '../../../store/stage/useVideoEl.ts';
import { EmptyStage, OverlayStage } from '../../stage/OverlayStage.tsx';
import { SpeakerStatus } from '../../stage/SpeakerStatus.tsx';
import styles from './ClipsView.module.css';
import { FramedCopy } from './FramedCopy.tsx';

function useHighlightFraming(highlight: Highlight) {
  const key = useClips((state) => framingKeyOf(state, highlight.id));
  const live = useLayoutDoc(({ byClip }) => byClip[key]?.doc);
  const saved = useClips(({ savedLayouts }) => savedLayouts[highlight.id]);
  const entry = useReframe(({ byClip }) => byClip[key]);
  const mode = useEditor((state) => state.trackingMode);
  const dims = useClips((state) => state.sourceDims);
  const durationSec = useClips((state) => state.durationSec);
  const holes = useSelectedHoles();
  const timeline = useMemo(
    () => clipsPreviewTimeline(highlight, { live, saved }, entry, mode, dims, durationSec, holes),
    [highlight, live, saved, entry, mode, dims, durationSec, holes],
  );
  return { timeline, entry };
}

function HighlightStage({ highlight }: { highlight: Highlight }) {
  const video = useVideoEl('clips');
  const playhead = useClips((state) => state.playhead);
  const { timeline, entry } = useHighlightFraming(highlight);
  const phrases = useClipsCaptions();
  const captionTime = useCaptionTime(video, phrases, playhead);
  const titleText = useEditor(({ title }) => videoTitle(highlight.title, title).text);
  return (
    <OverlayStage
      playhead={playhead}
      captionTime={captionTime}
      phrase={activeAt(phrases, captionTime)}
      noSampleCaption={phrases.length > 0}
      titleText={titleText}
      exportStart={highlight.start}
      badges={
        <SpeakerStatus
          state={entry}
          onRetry={() => void useClips.getState().ensureLayoutDraft(highlight.id)}
        />
      }
    >
      <FramedCopy video={video} timeline={timeline} />
    </OverlayStage>
  );
}

/** The selected highlight as it will be exported, following the source player. */
export function ClipsPreview() {
  const plays = useClips(({ mediaUrl }) => mediaUrl !== null);
  const highlight = useClips(selectedOf);
  if (!plays) return null;
  return (
    <div className={styles.preview}>
      {highlight ? (
        <HighlightStage highlight={highlight} />
      ) : (
        <EmptyStage>
          <p className={styles.unselected}>Select a clip to preview it</p>
        </EmptyStage>
      )}
    </div>
  );
}
