import { useEffect, useMemo } from 'react';
import type { Span } from '../../../shared/records/time.ts';
import { trackedStageTimeline } from '../../lib/framing/trackedTimeline.ts';
import { editPreviewStage } from '../../lib/jobs/editFraming.ts';
import { maxPeopleForJob } from '../../lib/jobs/framingOptions.ts';
import { clipHoles } from '../../lib/pieces/clipPieces.ts';
import { analysisTrim } from '../../lib/queue/previewEntry.ts';
import { reframeRequest } from '../../lib/queue/previewRequests.ts';
import type { PreviewClip } from '../../store/captions/useClipCaptions.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { usePreview } from '../../store/previews/usePreview.ts';
import { useReframe } from '../../store/previews/useReframe.ts';

/** Asks the engine to follow the clip's speakers, and gives the framing to show with the zooms applied. */
export function useClipFraming(clip: PreviewClip, cuts: readonly Span[]) {
  const speakerTracking = useEditor((state) => state.speakerTracking);
  const trackingMode = useEditor((state) => state.trackingMode);
  const maxPeople = useEditor((state) => maxPeopleForJob(state.peopleCount));
  const preview = usePreview((state) => state.byClip[clip.id]);
  const entry = useReframe((state) => state.byClip[clip.id]);

  function request(): void {
    const words = preview?.status === 'ready' ? preview.words : null;
    const asked = reframeRequest(clip, { live: true, speakerTracking, words, maxPeople });
    if (asked)
      void useReframe.getState().generate(asked.clipId, asked.path, asked.words, asked.trim, maxPeople);
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: other changes of the clip don't move its speakers.
  useEffect(request, [clip.id, speakerTracking, preview?.status, maxPeople]);

  const trim = analysisTrim(clip);
  const tracked = useMemo(
    () => trackedStageTimeline(entry, speakerTracking, trackingMode, { keepAspect: true, trim }),
    [entry, speakerTracking, trackingMode, trim],
  );
  const timeline = useMemo(
    () => editPreviewStage(clip, tracked, clipHoles(clip, cuts)),
    [clip, tracked, cuts],
  );
  return { timeline, entry: speakerTracking ? entry : undefined, retry: request };
}
