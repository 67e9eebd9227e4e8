/*
 * Plays one camera of the mixer, either through a single video element or, for a camera made of
 * several files, through SegmentedCameraFeed. Each new camera record starts a lookup of the
 * address to play, and the element stays untouched when the record names the same files. When the
 * address does change, a snapshot is taken first and waits in a ref until the new source loads or
 * fails. Success hands it to restoreTile, failure hands it to failTile and swaps the picture for
 * FeedMissing.
 */
import { memo, useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { lumvex } from '../../../../bridge/client.ts';
import type { AnalysedCamera } from '../../../../shared/records/multicam.ts';
import { mediaAddress } from '../../../lib/media/mediaAddress.ts';
import {
  cameraFeedUrl,
  feedFailureFiles,
  hasPicture,
  playsFromFiles,
} from '../../../lib/multicam/mixer/cameraFeeds.ts';
import type { CameraElement } from '../../../lib/multicam/mixer/followClock.ts';
import { mixerClock, registerMulticamCamera } from '../../../lib/multicam/mixer/mixerClock.ts';
import {
  beforeSourceChange,
  failTile,
  type RestoreSnapshot,
  restoreTile,
} from '../../../lib/multicam/mixer/restoreTile.ts';
import { noteFeedFailed } from '../../../lib/multicam/runs/failedFeeds.ts';
import { FeedMissing } from './FeedMissing.tsx';
import { SegmentedCameraFeed } from './SegmentedCameraFeed.tsx';

interface CameraFeedProps {
  index: number;
  camera: AnalysedCamera;
  masterEnd: number;
}

/** One camera's picture. Its element lives on through every cut and every new plan that plays the same file. */
export const CameraFeed = memo(function CameraFeed({ index, camera, masterEnd }: CameraFeedProps) {
  /** Undefined until the host has answered; null when there is nothing for one element to play. */
  const [url, setUrl] = useState<string | null>();
  const [failed, setFailed] = useState(false);
  // Path and proxy path of the last finished lookup. It is a ref because a change to it alone
  // needs no new drawing.
  const played = useRef<string | null>(null);
  const pending = useRef<RestoreSnapshot | null>(null);
  // Kept stable per index, since React detaches and attaches an element again whenever its ref
  // callback changes.
  const attach = useCallback(
    (element: CameraElement | null) => registerMulticamCamera(index, element),
    [index],
  );

  // Reading the snapshot also clears it, so only the first load or failure after a source change
  // uses it.
  const takePending = () => {
    const snapshot = pending.current;
    pending.current = null;
    return snapshot;
  };

  // Every new plan brings a new record of the camera, and with it another chance for a feed that failed.
  const findUrl = useEffectEvent(async (of: AnalysedCamera, isWanted: () => boolean) => {
    const source = `${of.path}\n${of.proxyPath}`;
    // The same files with a working address need nothing. A failed feed goes on, which gives it
    // another try.
    if (source === played.current && url && !failed) return;
    const found = await cameraFeedUrl(of, lumvex().mediaUrl, played.current !== null);
    // A later record or an unmount makes this answer stale, and it must not overwrite what the
    // newer lookup stores.
    if (!isWanted()) return;
    played.current = source;
    const next = found && mediaAddress(found);
    // This has to come before setUrl, because the new src resets the element. A first address, an
    // unchanged one or a failed feed has no playing picture to remember.
    if (next && url && next !== url && !failed) pending.current = beforeSourceChange(index, mixerClock);
    if (next) setFailed(false);
    setUrl(next);
  });
  useEffect(() => {
    let isWanted = true;
    void findUrl(camera, () => isWanted);
    return () => {
      isWanted = false;
    };
  }, [camera]);

  const onReady = (element: CameraElement) => restoreTile(index, element, takePending(), camera, mixerClock);

  function onError(): void {
    const files = feedFailureFiles(camera);
    if (files) noteFeedFailed(files);
    failTile(index, takePending(), mixerClock);
    setFailed(true);
  }

  if (!failed && playsFromFiles(camera))
    return (
      <SegmentedCameraFeed {...{ camera, attach, onReady, onError }} endSec={masterEnd + camera.offsetSec} />
    );
  // While url is still undefined neither this nor the video is drawn, so the box stays empty until
  // the lookup answers.
  if (failed || url === null) return <FeedMissing canRebuild={!camera.proxyPath} />;
  return (
    url && (
      // biome-ignore lint/a11y/useMediaCaption: the transcript stands beside it.
      <video
        ref={attach}
        src={url}
        playsInline
        preload="auto"
        onLoadedMetadata={({ currentTarget }) =>
          hasPicture(currentTarget) ? onReady(currentTarget) : onError()
        }
        onError={onError}
      />
    )
  );
});
