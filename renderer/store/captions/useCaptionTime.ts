/*
 * Follows a video element's clock in a frame loop and reduces each reading to a step among the
 * caption boundaries, kept in React state. Media events wake the loop. Without an element the step
 * comes straight from `fallback`, during the render.
 */
import { useEffect, useMemo, useState } from 'react';
import { CAPTION_LEAD_SEC } from '../../../shared/caption/captionStates.ts';
import type { CaptionPhrase } from '../../../shared/records/overlays.ts';
import { captionBoundaries, captionStep } from '../../lib/captions/captionClock.ts';
import { createFrameLoop } from '../../lib/player/frameLoop.ts';
import { kickOnMediaEvents, playbackLive } from '../../lib/player/mediaEvents.ts';
import { SEEK_ROUNDING_SEC } from '../../lib/player/transport.ts';

const identity = (t: number): number => t;

/**
 * The time at which captions are drawn. It follows the element on every frame but changes, and so renders, only at
 * phrase and word boundaries. `toTimeline` must be a stable function.
 */
export function useCaptionTime(
  element: HTMLVideoElement | null,
  phrases: readonly CaptionPhrase[],
  fallback: number,
  toTimeline: (elementSec: number) => number = identity,
): number {
  const boundaries = useMemo(() => captionBoundaries(phrases), [phrases]);
  const [step, setStep] = useState(() => captionStep(boundaries, fallback));
  useEffect(() => {
    if (!element) return;
    let shown: number | undefined;
    const read = () => {
      // Playback gets the lead; a paused element gets none, so its caption belongs to the frame
      // that stands still.
      const lead = element.paused ? 0 : CAPTION_LEAD_SEC;
      const next = captionStep(boundaries, toTimeline(element.currentTime) + lead + SEEK_ROUNDING_SEC);
      // `shown` starts undefined in each effect, so the first reading after a change of boundaries
      // or element is stored even if it equals an earlier one.
      if (next !== shown) setStep(next);
      shown = next;
    };
    const loop = createFrameLoop(read, () => playbackLive(element));
    const stopListening = kickOnMediaEvents([element], loop.kick);
    loop.kick();
    return () => {
      stopListening();
      loop.stop();
    };
  }, [element, boundaries, toTimeline]);
  return element ? step : captionStep(boundaries, fallback);
}
