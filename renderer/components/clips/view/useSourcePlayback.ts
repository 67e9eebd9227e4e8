import { useEffect } from 'react';
import { shouldDemote } from '../../../lib/clips/playbackQuality.ts';
import { createFrameLoop } from '../../../lib/player/frameLoop.ts';
import { isAtFileEnd } from '../../../lib/player/hasRunOut.ts';
import { kickOnMediaEvents } from '../../../lib/player/mediaEvents.ts';
import { clipsPlayback, lacksPlayhead } from '../../../store/clips/clipsPlayback.ts';
import { selectedOf } from '../../../store/clips/selectors.ts';
import { useClips } from '../../../store/clips/useClips.ts';
import { useSelectedHoles } from '../../../store/clips/useSelectedHoles.ts';
import { useCutGuard } from '../../stage/useCutGuard.ts';

/** A playing video has moved on since it last told its time. */
const SEEK_TOLERANCE_SEC = 0.35;
const SAME_SEC = 0.0005;
const QUALITY_SAMPLE_MS = 2000;

const clips = useClips.getState;

/** The element and the store's playhead follow each other. */
function sharePlayhead(video: HTMLVideoElement): () => void {
  const follow = (): void => {
    const tolerance = video.paused ? SAME_SEC : SEEK_TOLERANCE_SEC;
    if (Math.abs(video.currentTime - clips().playhead) > tolerance) video.currentTime = clips().playhead;
  };
  const tell = (): void => {
    // The playhead may wait beyond the end of a proxy that is still growing.
    const isWaiting = isAtFileEnd(video) && clips().playhead > video.duration;
    // An element rounds its time down: a playhead at a clip's start would land just outside the clip.
    const isSame = Math.abs(video.currentTime - clips().playhead) <= SAME_SEC;
    if (video.readyState > video.HAVE_NOTHING && !isWaiting && !isSame)
      clips().setPlayhead(video.currentTime);
  };
  const stops = [
    kickOnMediaEvents([video], follow, ['loadedmetadata']),
    kickOnMediaEvents([video], tell, ['timeupdate']),
    useClips.subscribe(({ playhead }, before) => playhead !== before.playhead && follow()),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

/** Where the file of a growing proxy ends, playing waits for a longer one. */
function waitForProxy(video: HTMLVideoElement): () => void {
  const { play } = clipsPlayback.transport;
  const goOn = (): void => {
    if (clips().awaitsProxy && video.readyState > video.HAVE_NOTHING && !lacksPlayhead(video)) play();
  };
  const start = (): void => {
    if (lacksPlayhead(video)) {
      // The browser's own button, or a media key.
      video.pause();
      video.currentTime = clips().playhead;
      play();
    } else useClips.setState({ awaitsProxy: false });
  };
  const stop = (): void => {
    // After a seek beyond the file's end, playing stops for good.
    if (video.ended && lacksPlayhead(video) && clips().playhead <= video.duration) play();
  };
  const stops = [
    kickOnMediaEvents([video], goOn, ['loadedmetadata']),
    kickOnMediaEvents([video], start, ['play']),
    kickOnMediaEvents([video], stop, ['pause']),
    useClips.subscribe(({ playhead, awaitsProxy }, before) => {
      if (awaitsProxy && playhead !== before.playhead) useClips.setState({ awaitsProxy: false });
    }),
  ];
  goOn();
  return () => {
    for (const stop of stops) stop();
  };
}

/** Only playing across the end stops: what lies after the selected clip can still be listened to. */
function pauseAtClipEnd(video: HTMLVideoElement): () => void {
  let lastSec = Number.POSITIVE_INFINITY;
  const check = (): void => {
    const end = selectedOf(clips())?.end;
    const crossed = end !== undefined && lastSec < end && video.currentTime >= end;
    lastSec = video.currentTime;
    // A skipped cut may end the clip too, but a seek past the end has moved the store's playhead far beyond it.
    if (!crossed || video.paused || clips().playhead > end + SEEK_TOLERANCE_SEC) return;
    video.pause();
    video.currentTime = end;
  };
  const loop = createFrameLoop(check, () => !video.paused);
  const wake = (): void => {
    // A covered window draws no frames.
    check();
    loop.kick();
  };
  const unlisten = kickOnMediaEvents([video], wake, ['play', 'timeupdate']);
  return () => {
    unlisten();
    loop.stop();
  };
}

function demoteWhenStuttering(video: HTMLVideoElement): () => void {
  let first: { quality: VideoPlaybackQuality; atMs: number } | null = null;
  const timer = setInterval(() => {
    // A window that can't be seen drops frames on purpose.
    if (document.hidden) first = null;
    if (video.paused || document.hidden) return;
    const [quality, atMs] = [video.getVideoPlaybackQuality(), performance.now()];
    first ??= { quality, atMs };
    if (!shouldDemote(first.quality, quality, (atMs - first.atMs) / 1000)) return;
    clearInterval(timer);
    void clips().demoteToProxy();
  }, QUALITY_SAMPLE_MS);
  return () => clearInterval(timer);
}

/** Ties the element that plays the recording to the store: playhead, cuts, the clip's end, and dropped frames. */
export function useSourcePlayback(video: HTMLVideoElement | null): void {
  const playsRecording = useClips(({ verdict, proxyPath }) => verdict !== 'proxy' && proxyPath === null);
  const holes = useSelectedHoles();
  const guard = useCutGuard();

  // First: once the playhead is told where the video is, playing far across the end looks like a seek past it.
  useEffect(() => (video ? pauseAtClipEnd(video) : undefined), [video]);
  useEffect(() => (video ? sharePlayhead(video) : undefined), [video]);
  useEffect(() => (video ? waitForProxy(video) : undefined), [video]);
  useEffect(
    () => (video && playsRecording ? demoteWhenStuttering(video) : undefined),
    [video, playsRecording],
  );
  useEffect(() => guard.update(holes, clips().setPlayhead), [guard, holes]);
  useEffect(() => {
    guard.attach(video);
    return () => guard.attach(null);
  }, [guard, video]);
}
