import type { Transport } from './transport.ts';

/** Shows a source frame on the stage and leaves the playhead alone. While the clip plays, it only pauses it. */
export function previewFrameOn(
  transport: Transport,
  element: HTMLVideoElement | null,
  sourceSec: number,
): void {
  if (transport.playing()) transport.pause();
  else if (element?.paused && Math.abs(element.currentTime - sourceSec) > 0.001)
    element.currentTime = sourceSec;
}
