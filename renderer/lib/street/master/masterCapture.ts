// Which frames of the player are copied into the master shot, when, and how large.
import { type PlacedSpan, spanAt } from '../../pieces/masterTime.ts';

const MASTER_PX = 420;
const MASTER_CAPTURE_MS = 500;
const PRESENT_WAIT_MS = 250;

/** The interview at a second of the cut; of an empty cut, the first interview's beginning. */
export function masterSourceFor(
  pieces: readonly (PlacedSpan & { sourceId: string })[],
  interviews: readonly { id: string }[],
  masterSec: number,
): { sourceId: string; sourceSec: number } | null {
  const place = spanAt(pieces, masterSec);
  if (place) return { sourceId: place.span.sourceId, sourceSec: place.sourceSec };
  return interviews[0] ? { sourceId: interviews[0].id, sourceSec: 0 } : null;
}

export const captureDue = (lastMs: number | null, nowMs: number): boolean =>
  lastMs === null || nowMs - lastMs >= MASTER_CAPTURE_MS;

export function captureSize(w: number, h: number, longestPx = MASTER_PX): { w: number; h: number } {
  if (!(w > 0 && h > 0)) return { w: 0, h: 0 };
  const scale = Math.min(1, longestPx / Math.max(w, h));
  return { w: Math.max(1, Math.round(w * scale)), h: Math.max(1, Math.round(h * scale)) };
}

/** Right after a seek the element may still hold its old frame. Returns how to call the wait off. */
export function whenPresented(video: HTMLVideoElement, action: () => void): () => void {
  if (typeof video.requestVideoFrameCallback !== 'function') {
    action();
    return () => {};
  }
  const cancel = (): void => {
    clearTimeout(timer);
    video.cancelVideoFrameCallback(request);
  };
  const run = (): void => {
    cancel();
    action();
  };
  const timer = setTimeout(run, PRESENT_WAIT_MS);
  const request = video.requestVideoFrameCallback(run);
  return cancel;
}
