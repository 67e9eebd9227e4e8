import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { shouldRefreshPreview } from '../../../lib/clips/playbackQuality.ts';
import { mediaAddress } from '../../../lib/media/mediaAddress.ts';
import { takeOverPlayback } from '../../../lib/player/takeOverPlayback.ts';
import { setVideoEl } from '../../../lib/player/videoElements.ts';
import { lacksPlayhead } from '../../../store/clips/clipsPlayback.ts';
import { useClips } from '../../../store/clips/useClips.ts';
import { useVideoEl } from '../../../store/stage/useVideoEl.ts';
import styles from './ClipsView.module.css';
import { useSourcePlayback } from './useSourcePlayback.ts';

const clips = useClips.getState;

/** How much must be there after a playhead that waits. */
const AHEAD_SEC = 5;

/** Asks for more of a growing proxy whenever the player nears the end of what it has. */
function refreshAsProxyGrows(video: HTMLVideoElement): () => void {
  const check = (): void => {
    const { proxyPct, proxyReadySec: readySec, previewLoadedSec, playhead: playheadSec } = clips();
    // The encoder counts seconds that it hasn't written yet.
    const loadedSec = Math.min(previewLoadedSec, video.duration || previewLoadedSec);
    // A longer one that doesn't hold the playhead either, or ends right after it, would soon be replaced again.
    if (lacksPlayhead(video) && readySec < playheadSec + AHEAD_SEC) return;
    if (
      shouldRefreshPreview({
        encoding: proxyPct !== null,
        readySec,
        loadedSec,
        playheadSec,
        paused: video.paused,
      })
    )
      void clips().refreshPreview();
  };
  check();
  return useClips.subscribe((now, before) => {
    if (now.proxyReadySec !== before.proxyReadySec || now.playhead !== before.playhead) check();
  });
}

/** Plays the recording. A new address loads in a second, unseen element, which takes over in mid-play. */
export function SourcePlayer({ url }: { url: string }) {
  const [shownUrl, setShownUrl] = useState(url);
  const [brokenUrl, setBrokenUrl] = useState<string | null>(null);
  const nextUrl = url === shownUrl || url === brokenUrl ? null : url;
  const shown = useRef<HTMLVideoElement>(null);
  const next = useRef<HTMLVideoElement>(null);
  const video = useVideoEl('clips');

  // biome-ignore lint/correctness/useExhaustiveDependencies: another address is another element
  useLayoutEffect(() => {
    setVideoEl('clips', shown.current);
  }, [shownUrl]);
  useLayoutEffect(
    () => () => {
      setVideoEl('clips', null);
      useClips.setState({ awaitsProxy: false });
    },
    [],
  );
  useSourcePlayback(video);

  useEffect(() => {
    if (!video) return;
    // While one address is loading no further one is asked for: each would replace the last before it played.
    if (!nextUrl || !next.current) return refreshAsProxyGrows(video);
    return takeOverPlayback(video, next.current, {
      restSec: () => clips().playhead,
      onDone: () => setShownUrl(nextUrl),
    });
  }, [video, nextUrl]);

  const element = (address: string, isShown: boolean) => {
    const cantPlay = () => {
      setBrokenUrl(address);
      void clips().playbackFailed();
    };
    return (
      // biome-ignore lint/a11y/useMediaCaption: the captions stand on the preview beside it
      <video
        key={address}
        ref={isShown ? shown : next}
        className={isShown ? styles.video : styles.loading}
        src={mediaAddress(address)}
        aria-label="The recording"
        aria-hidden={!isShown || undefined}
        controls={isShown}
        controlsList="nodownload nofullscreen noremoteplayback"
        disablePictureInPicture
        // Reading ahead at each seek slows scrubbing down; only the element that is about to take over needs it.
        preload={isShown ? 'metadata' : 'auto'}
        onError={cantPlay}
        // Of a picture in a format that it doesn't know, the browser plays the sound alone.
        onLoadedMetadata={({ currentTarget }) => currentTarget.videoWidth === 0 && cantPlay()}
      />
    );
  };

  return [element(shownUrl, true), nextUrl && element(nextUrl, false)];
}
