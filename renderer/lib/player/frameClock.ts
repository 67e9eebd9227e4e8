/** How far the store's playhead may lie from the last shown frame before it counts as a seek. */
const SEEK_SLOP = 0.25;
/** The smallest move that is written to the store. Below the slop, or normal playback would look like a seek. */
const PUBLISH_FLOOR = 0.2;

let frameTime: number | null = null;
const subscribers = new Set<(masterSec: number) => void>();

/** The time of the frame on screen, for everything that must move with every frame. Its player is the only writer. */
export function publishFrame(masterSec: number): void {
  frameTime = masterSec;
  for (const tell of [...subscribers]) tell(masterSec);
}

/** Null while no player publishes. */
export const liveFrameTime = (): number | null => frameTime;

export function subscribeFrame(callback: (masterSec: number) => void): () => void {
  subscribers.add(callback);
  return () => void subscribers.delete(callback);
}

/** Must be called whenever playback stops; otherwise the last frame's time would still be read as the live time. */
export function clearFrame(): void {
  frameTime = null;
}

/** Whether the playhead was moved by somebody else since the last frame. */
export const seekPending = (storePlayhead: number, lastPublished: number | null): boolean =>
  lastPublished !== null && Math.abs(storePlayhead - lastPublished) > SEEK_SLOP;

/** Whether to write the new time to the store; each write renders components again. */
export const shouldPublish = (previous: number, next: number, floor = PUBLISH_FLOOR): boolean =>
  Math.abs(next - previous) >= floor;
