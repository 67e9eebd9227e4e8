const DEMOTE_MIN_SEC = 10;
const DEMOTE_MIN_FRAMES = 120;
const DEMOTE_DROP_RATIO = 0.2;
const PREVIEW_TAIL_SEC = 5;
const PREVIEW_REFRESH_STEP_SEC = 45;

type QualitySample = Pick<VideoPlaybackQuality, 'droppedVideoFrames' | 'totalVideoFrames'>;

/** Whether the recording itself stutters so much that a proxy should play in its place. */
export function shouldDemote(first: QualitySample, latest: QualitySample, elapsedSec: number): boolean {
  const decoded = latest.totalVideoFrames - first.totalVideoFrames;
  const dropped = latest.droppedVideoFrames - first.droppedVideoFrames;
  return (
    elapsedSec >= DEMOTE_MIN_SEC && decoded >= DEMOTE_MIN_FRAMES && dropped / decoded > DEMOTE_DROP_RATIO
  );
}

interface GrowingProxy {
  encoding: boolean;
  readySec: number;
  loadedSec: number;
  playheadSec: number;
  paused: boolean;
}

/** Whether the player should be pointed at a longer stretch of the proxy that is being made. */
export function shouldRefreshPreview({
  encoding,
  readySec,
  loadedSec,
  playheadSec,
  paused,
}: GrowingProxy): boolean {
  if (!encoding || readySec <= loadedSec) return false;
  if (playheadSec >= loadedSec - PREVIEW_TAIL_SEC) return true;
  return paused && readySec - loadedSec >= Math.min(PREVIEW_REFRESH_STEP_SEC, loadedSec);
}
