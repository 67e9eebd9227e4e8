import { hasSeveralFiles, stitchedLengthSec } from '../../../../shared/multicam/cameras.ts';
import type { AnalysedCamera } from '../../../../shared/records/multicam.ts';

/** A file that a camera's track draws. File time = master time + `offsetSec`. */
interface TrackFile {
  path: string;
  proxyPath?: string | undefined;
  durationSec: number;
  offsetSec: number;
}

/** What a camera's track shows: its one file, its stitched preview, or each of its files at its place. */
export function trackMedia(
  camera: AnalysedCamera,
  probedSec: number | undefined,
  masterEnd: number,
): TrackFile[] {
  const { path, proxyPath, offsetSec, segments = [] } = camera;
  if (!hasSeveralFiles(camera)) {
    const durationSec = probedSec ?? masterEnd + Math.max(0, offsetSec);
    return [{ path, proxyPath: proxyPath ?? undefined, durationSec, offsetSec }];
  }
  if (proxyPath) return [{ path: proxyPath, durationSec: stitchedLengthSec(camera, masterEnd), offsetSec }];
  return segments.map((file) => ({
    path: file.path,
    durationSec: file.durationSec,
    offsetSec: file.offsetSec,
  }));
}
