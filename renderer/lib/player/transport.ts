/** A seek is rounded and may land this much early: without adding it, the word before a clicked one would light. */
export const SEEK_ROUNDING_SEC = 0.0006;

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

/** What a view needs to follow a mode's playback. */
export interface Playback {
  transport: Transport;
  /** Calls back when playing starts or stops. */
  subscribePlaying(callback: () => void): () => void;
}

export function togglePlaying(transport: Transport): void {
  if (transport.playing()) transport.pause();
  else transport.play();
}

/** The time of the picture on screen: while it plays, the store's playhead lags behind. */
export const shownTime = (transport: Pick<Transport, 'playing' | 'liveTime' | 'currentTime'>): number =>
  transport.playing() ? transport.liveTime() : transport.currentTime();
