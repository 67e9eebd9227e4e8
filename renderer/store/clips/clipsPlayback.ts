import { mediaAddress } from '../../lib/media/mediaAddress.ts';
import { kickOnMediaEvents } from '../../lib/player/mediaEvents.ts';
import type { Transport } from '../../lib/player/transport.ts';
import { shownTime } from '../../lib/player/transport.ts';
import { getVideoEl, subscribeVideoEl } from '../../lib/player/videoElements.ts';
import { framedSec } from './selectors.ts';
import { useClips } from './useClips.ts';

const clips = useClips.getState;
const player = () => getVideoEl('clips');

/** So close to a file's end nothing is left to play. */
const AT_END_SEC = 0.05;

/** Another file is about to take the place of the one that the element plays. */
const isOutdated = (element: HTMLVideoElement): boolean =>
  element.getAttribute('src') !== mediaAddress(clips().mediaUrl ?? '');

/**
 * Whether the element has only the beginning of a proxy, and the playhead stands beyond it. Started there, the element
 * would play from 0:00, and the playhead would follow.
 */
export function lacksPlayhead(element: HTMLVideoElement): boolean {
  const { durationSec, playhead, previewLoadedSec } = clips();
  const isPartial = previewLoadedSec > 0 && previewLoadedSec < durationSec;
  return playhead > element.duration - AT_END_SEC && (isPartial || isOutdated(element));
}

function play(): void {
  const element = player();
  if (element && lacksPlayhead(element))
    useClips.setState({ awaitsProxy: clips().proxyPct !== null || isOutdated(element) });
  else element?.play().catch(() => {});
}

function pause(): void {
  useClips.setState({ awaitsProxy: false });
  player()?.pause();
}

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
  liveTime() {
    const element = player();
    return element && !lacksPlayhead(element) ? element.currentTime : clips().playhead;
  },
  playing: () => clips().awaitsProxy || player()?.paused === false,
  duration: () => clips().durationSec,
  seek: seekClips,
  play,
  pause,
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
  const stops = [
    subscribeVideoEl('clips', arm),
    useClips.subscribe(({ awaitsProxy }, before) => awaitsProxy !== before.awaitsProxy && callback()),
  ];
  arm();
  return () => {
    for (const stop of stops) stop();
    unlisten();
  };
}

export const clipsPlayback = { transport, subscribePlaying };

/** The time for an action: the store's playhead lags behind a playing video by up to a quarter of a second. */
export const clipsPlayhead = (): number => shownTime(transport);

/** The same for an action on the selected clip's framing. */
export const framedPlayhead = (): number => framedSec(clips(), clipsPlayhead());

export function playClipsFrom(sourceSec: number): void {
  seekClips(sourceSec);
  transport.play();
}
