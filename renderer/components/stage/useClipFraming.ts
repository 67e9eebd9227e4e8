/*
 * Keeps the speaker tracking of a clip requested and works out the framing that the stage shows.
 * The preview's words, the cuts and the people limit go into `reframeRequest`, and an effect
 * starts or clears the work in the `useReframe` store. The entry that comes back, or the framing
 * that the clip brought along, becomes `tracked`, which `editPreviewStage` combines with the
 * clip's holes.
 */
import { useEffect, useMemo } from 'react';
import type { Span } from '../../../shared/records/time.ts';
import { isStale } from '../../lib/framing/framedSpan.ts';
import { trackedStageTimeline } from '../../lib/framing/trackedTimeline.ts';
import { editPreviewStage, ownFraming } from '../../lib/jobs/editFraming.ts';
import { maxPeopleForJob } from '../../lib/jobs/framingOptions.ts';
import { clipHoles } from '../../lib/pieces/clipPieces.ts';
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
  const { reframeTimeline, keepAspect, trim } = clip;

  const words = preview?.status === 'ready' ? preview.words : null;
  // The export uses the framing that a clip brought along, so the stage must not show another.
  const live = !reframeTimeline;
  const asked = reframeRequest(clip, { live, speakerTracking, words, cuts, maxPeople });
  const isOutgrown = !!asked?.trim && isStale(entry, asked.trim);

  // An outgrown entry is cleared before a new one is asked for, and so is a loading entry that is
  // no longer wanted. The caller gets this function as `retry` too, so a retry uses the values of
  // the latest render.
  function request(): void {
    const { generate, clear } = useReframe.getState();
    if (isOutgrown || (!asked && entry?.status === 'loading')) clear(clip.id);
    if (asked) void generate(asked.clipId, asked.path, asked.words, asked.trim, maxPeople);
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: other changes of the clip don't move its speakers.
  useEffect(request, [clip.id, asked === null, isOutgrown, preview?.status, maxPeople]);

  const tracked = useMemo(
    () =>
      speakerTracking && reframeTimeline
        ? ownFraming({ reframeTimeline, trim })
        : trackedStageTimeline(entry, speakerTracking, trackingMode, { keepAspect, trim }),
    [entry, speakerTracking, trackingMode, reframeTimeline, keepAspect, trim],
  );
  // `cuts` is compared by identity, so a caller that passes a new array on each render makes this
  // run each time.
  const timeline = useMemo(
    () => editPreviewStage(clip, tracked, clipHoles(clip, cuts)),
    [clip, tracked, cuts],
  );
  return { timeline, entry: speakerTracking ? entry : undefined, retry: request };
}
