import type { Transport } from './transport.ts';

/** The frame that each element is to show once its present seek is over. */
const nextFrames = new WeakMap<HTMLVideoElement, number>();

/** A seek that breaks off the one before shows no picture, so the latest wish waits for it. */
function showFrame(element: HTMLVideoElement, sourceSec: number): void {
  if (!element.paused) return;
  if (!element.seeking) {
    if (Math.abs(element.currentTime - sourceSec) > 0.001) element.currentTime = sourceSec;
    return;
  }
  const isWaiting = nextFrames.has(element);
  nextFrames.set(element, sourceSec);
  if (isWaiting) return;
  const soughtSec = element.currentTime;
  const goOn = () => {
    const wanted = nextFrames.get(element)!;
    nextFrames.delete(element);
    // Unless the player has taken the picture elsewhere meanwhile.
    if (Math.abs(element.currentTime - soughtSec) <= 0.001) showFrame(element, wanted);
  };
  element.addEventListener('seeked', goOn, { once: true });
}

/** Shows a source frame on the stage and leaves the playhead alone. While the clip plays, it only pauses it. */
export function previewFrameOn(
  transport: Transport,
  element: HTMLVideoElement | null,
  sourceSec: number,
): void {
  if (transport.playing()) transport.pause();
  else if (element) showFrame(element, sourceSec);
}
