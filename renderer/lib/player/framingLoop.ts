import { clamp } from '../../../shared/general/clamp.ts';
import type { ReframeTimeline } from '../../../shared/records/framing.ts';
import { observeElementBox } from '../canvas/observeElementBox.ts';
import { applyFrameLayout, type PlayerElements, resetFrameLayout } from '../framing/applyFrameLayout.ts';
import { computeFrameLayout, segmentAt } from '../framing/frameLayout.ts';
import { createFrameLoop } from './frameLoop.ts';
import { FOLLOWER_EVENTS, kickOnMediaEvents, playbackLive } from './mediaEvents.ts';

/** A player stops at the very end of its framing, or a few frames past it. */
const EDGE_HOLD_SEC = 0.25;

/** The time whose framing shows at `t`; null where the timeline frames nothing. */
function framedTime(timeline: ReframeTimeline, t: number): number | null {
  const { segments } = timeline;
  const inside = clamp(t, segments[0]?.start ?? 0, (segments.at(-1)?.end ?? 0) - 1e-3);
  return Math.abs(inside - t) <= EDGE_HOLD_SEC && segmentAt(timeline, inside) ? inside : null;
}

/** Keeps the panes at the framing of the main video's current time, on every frame while it plays. */
export function startFramingLoop(
  elements: PlayerElements,
  read: () => { timeline: ReframeTimeline | null; playing: boolean },
) {
  const { videoA, videoB, paneA } = elements;
  const box = { w: 0, h: 0 };
  let isFramed = false;

  function frame(): void {
    const { timeline } = read();
    // While it jumps over a cut the old picture still shows, and must keep its crop.
    if (videoA.seeking && !videoA.paused) return;
    const at = timeline && box.w > 0 ? framedTime(timeline, videoA.currentTime) : null;
    if (timeline && at !== null) {
      const layout = computeFrameLayout(timeline, at, !videoA.paused, videoB.currentTime, box.w, box.h);
      applyFrameLayout(elements, layout, at);
    } else if (isFramed) resetFrameLayout(elements);
    isFramed = at !== null;
  }

  const loop = createFrameLoop(frame, () => read().timeline !== null && playbackLive(videoA, read().playing));
  const stops = [
    kickOnMediaEvents([videoA], loop.kick),
    // A seek that was under way held the next one back, so its end must wake the loop too.
    kickOnMediaEvents([videoB], loop.kick, [...FOLLOWER_EVENTS, 'seeked']),
    observeElementBox(paneA.parentElement!, box, frame),
    loop.stop,
    () => resetFrameLayout(elements),
  ];
  loop.kick();
  return {
    kick: loop.kick,
    stop(): void {
      for (const stop of stops) stop();
    },
  };
}
