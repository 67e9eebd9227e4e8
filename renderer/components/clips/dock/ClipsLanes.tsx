import { useMemo } from 'react';
import { clipsTitleRow } from '../../../lib/clips/clipsTitleRow.ts';
import { askClipTitle } from '../../../lib/clips/clipTitleAsk.ts';
import { askLeftTab } from '../../../lib/shell/panelAsks.ts';
import { askTranscriptAt } from '../../../lib/transcript/transcriptAsk.ts';
import { rawWordAt } from '../../../lib/words/clipWords.ts';
import { zoomsOn } from '../../../lib/zooms/zoomList.ts';
import { clipsPlayback } from '../../../store/clips/clipsPlayback.ts';
import { clipsZoomTarget } from '../../../store/clips/clipsTargets.ts';
import { framedSec, selectedFramingKey, selectedOf } from '../../../store/clips/selectors.ts';
import { useClips } from '../../../store/clips/useClips.ts';
import { useClipsCaptions } from '../../../store/clips/useClipsCaptions.ts';
import { useEditor } from '../../../store/editor/useEditor.ts';
import { useLayoutDoc } from '../../../store/framing/useLayoutDoc.ts';
import { KEYFRAME_LANE_MIN_PXPERSEC, KeyframeLanes, PinsOutOfSight } from '../../framing/KeyframeLanes.tsx';
import { LayoutStrip } from '../../framing/LayoutStrip.tsx';
import { useDock } from '../../timeline/dockContext.ts';
import { CaptionLane } from '../../timeline/lanes/CaptionLane.tsx';
import { TextLane } from '../../timeline/lanes/TextLane.tsx';
import { ZoomLane } from '../../timeline/lanes/ZoomLane.tsx';

function rename({ key: id }: { key: string }): void {
  useClips.getState().select(id);
  askLeftTab('clips', 'media');
  askClipTitle(id);
}

function correctAt(start: number, end: number | undefined): void {
  const { words } = useClips.getState();
  // Of a word in which the clip begins, the lane knows only the part that plays.
  const whole = rawWordAt(words, start) ? null : words.find((word) => word.end > start);
  askTranscriptAt('clips', whole?.start ?? start, null, whole?.end ?? end);
}

export function ClipsTextLanes() {
  const highlights = useClips((state) => state.highlights);
  const selectedId = useClips((state) => state.selectedId);
  const title = useEditor((state) => state.title);
  const phrases = useClipsCaptions();
  const { label, blocks } = useMemo(
    () => clipsTitleRow(highlights, selectedId, title),
    [highlights, selectedId, title],
  );
  return (
    <>
      {blocks.length > 0 && (
        <TextLane label={label} ariaLabel="Clip titles" tone="title" blocks={blocks} onPick={rename} />
      )}
      <CaptionLane phrases={phrases} onPickWord={correctAt} />
    </>
  );
}

export function ClipsZoomLane() {
  const highlight = useClips(selectedOf);
  const id = highlight?.id;
  const target = useMemo(() => id && clipsZoomTarget(id), [id]);
  if (!highlight || !target || !zoomsOn(highlight)) return null;
  return <ZoomLane key={id} target={target} zooms={target.zooms()} transport={clipsPlayback.transport} />;
}

const PinLanes = ({ layoutKey }: { layoutKey: string }) => (
  <KeyframeLanes layoutKey={layoutKey} playhead={useClips(framedSec)} />
);

/** The framing of the selected highlight over time. */
export function ClipsLanes() {
  const { scale } = useDock();
  const key = useClips(selectedFramingKey);
  const isFramed = useLayoutDoc(({ byClip }) => key !== null && key in byClip);
  if (!key || !isFramed) return null;
  return (
    <>
      <LayoutStrip layoutKey={key} />
      {scale.pxPerSec >= KEYFRAME_LANE_MIN_PXPERSEC ? <PinLanes layoutKey={key} /> : <PinsOutOfSight />}
    </>
  );
}
