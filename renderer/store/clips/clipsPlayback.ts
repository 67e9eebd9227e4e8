import { kickOnMediaEvents } from '../../lib/player/mediaEvents.ts';
import type { Transport } from '../../lib/player/transport.ts';
import { shownTime } from '../../lib/player/transport.ts';
import { getVideoEl, subscribeVideoEl } from '../../lib/player/videoElements.ts';
import { useClips } from './useClips.ts';

const clips = useClips.getState;
const player = () => getVideoEl('clips');

/** A seek beyond what is loaded of a growing proxy loads more of it. */
export function seekClips(sourceSec: number): void {
  const { setPlayhead, previewLoadedSec, refreshPreview } = clips();
  setPlayhead(sourceSec);
  const element = player();
  if (element) element.currentTime = sourceSec;
  if (sourceSec > previewLoadedSec) void refreshPreview();
}

/** Clips plays the recording itself: its timeline is in source seconds, and the element knows whether it plays. */
const transport: Transport = {
  currentTime: () => clips().playhead,
  liveTime: () => player()?.currentTime ?? clips().playhead,
  playing: () => player()?.paused === false,
  duration: () => clips().durationSec,
  seek: seekClips,
  play: () =>
    void player()
      ?.play()
      .catch(() => {}),
  pause: () => player()?.pause(),
  onTick: (callback) =>
    useClips.subscribe(({ playhead }, before) => {
      if (playhead !== before.playhead) callback(playhead);
    }),
  onElementChange: (callback) => subscribeVideoEl('clips', () => callback(player())),
};

function subscribePlaying(callback: () => void): () => void {
  let unlisten = (): void => {};
  const arm = (): void => {
    unlisten();
    unlisten = kickOnMediaEvents([player()], callback, ['play', 'pause', 'ended']);
    callback();
  };
  const unsubscribe = subscribeVideoEl('clips', arm);
  arm();
  return () => {
    unsubscribe();
    unlisten();
  };
}

export const clipsPlayback = { transport, subscribePlaying };

/** The time for an action: the store's playhead lags behind a playing video by up to a quarter of a second. */
export const clipsPlayhead = (): number => shownTime(transport);

export function playClipsFrom(sourceSec: number): void {
  seekClips(sourceSec);
  transport.play();
}
