/** Drives and follows a mode's playback, whatever plays there. Times are master seconds. */
export interface Transport {
  /** The playhead as the mode's store holds it. */
  currentTime(): number;
  /** The picture on screen now. */
  liveTime(): number;
  playing(): boolean;
  duration(): number;
  seek(masterSec: number): void;
  play(): void;
  pause(): void;
  /** Called with the new playhead whenever it changes, also while paused. */
  onTick(callback: (masterSec: number) => void): () => void;
  /** Called when another element plays the mode's picture. */
  onElementChange(callback: (element: HTMLVideoElement | null) => void): () => void;
}
