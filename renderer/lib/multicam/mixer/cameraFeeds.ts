import {
  cameraCoverage,
  cameraFiles,
  camerasFor,
  hasSeveralFiles,
} from '../../../../shared/multicam/cameras.ts';
import type { AnalysedCamera } from '../../../../shared/records/multicam.ts';

/** The cut and a camera's files may differ by a frame or two where they begin and end. */
const EDGE_SEC = 0.1;

/** A camera of several files without a preview plays them one after another. */
export const playsFromFiles = (camera: AnalysedCamera): boolean =>
  hasSeveralFiles(camera) && !camera.proxyPath;

/** The camera's own files when a failure to play is theirs; null when it played a preview. */
export const feedFailureFiles = (camera: AnalysedCamera): readonly string[] | null =>
  camera.proxyPath ? null : cameraFiles(camera);

/** The address that a camera's one video element plays. `bust` asks for a new one, so that the file is loaded anew. */
export async function cameraFeedUrl(
  camera: AnalysedCamera,
  mediaUrl: (path: string, refresh?: boolean) => Promise<string>,
  bust = false,
): Promise<string | null> {
  for (const path of hasSeveralFiles(camera) ? [camera.proxyPath] : [camera.proxyPath, camera.path]) {
    const url = path && (await mediaUrl(path, bust).catch(() => null));
    if (url) return url;
  }
  return null;
}

/** A file whose picture can't be decoded may still load for its sound, without any error. */
export const hasPicture = ({ videoWidth }: Pick<HTMLVideoElement, 'videoWidth'>): boolean => videoWidth > 0;

/** Whether a camera was recording at a master time. `probedSec` is its file's length, once that is known. */
function hasFootageAt(camera: AnalysedCamera, probedSec: number | undefined, masterSec: number): boolean {
  const { offsetSec } = camera;
  const spans = cameraCoverage(camera) ?? [[-offsetSec, (probedSec ?? Number.POSITIVE_INFINITY) - offsetSec]];
  return spans.some(([start, end]) => masterSec >= start - EDGE_SEC && masterSec <= end + EDGE_SEC);
}

/** The camera that the episode shows for a shot of this one at a master time. */
export const shownCamera = (
  cameras: readonly AnalysedCamera[],
  probedSec: Readonly<Record<string, number>>,
  camera: number,
  masterSec: number,
): number =>
  camerasFor(cameras, camera).find((index) => {
    const one = cameras[index];
    return one && hasFootageAt(one, probedSec[one.path], masterSec);
  }) ?? camera;
