import { fileUrl } from '../../ffmpeg/ffmpeg.ts';
import type { ProbedSource } from '../plan/probeSource.ts';

/** Phones store some frames after the key frame that follows them, so decoding must start earlier to get them. */
const LEAD_SEC = 0.4;
/** Without an index, decoding begins only at the next key frame. */
const UNINDEXED_LEAD_SEC = 10;

interface PictureInput {
  args: string[];
  /** The first filters, on whole frames; after them the wanted moment is at 0 s. */
  filters: string[];
}

/** A picture that changes its shape within the file gets black bars, never a distortion. */
const fitInto = (width: number, height: number): string[] => [
  `scale=${width}:${height}:force_original_aspect_ratio=decrease:eval=frame`,
  `pad=2*ceil(${width}/2):2*ceil(${height}/2):-1:-1:eval=frame`,
];

/** How ffmpeg reads a source's picture from a moment on, with one thread. */
export function pictureInput({ path, media }: ProbedSource, sourceSec: number): PictureInput {
  const { width, height, pixelFormat, turned, interlaced } = media.video;
  const seekSec = Math.max(0, sourceSec - (media.indexed ? LEAD_SEC : UNINDEXED_LEAD_SEC));
  return {
    args: [
      // Frames before the wanted one come along: in a source of varying rate it may still be showing.
      ...(seekSec > 0 ? ['-noaccurate_seek', '-ss', seekSec.toFixed(6)] : []),
      ...['-itsoffset', (seekSec - sourceSec).toFixed(6)],
      // Recorded calls change their size midway; ffmpeg would build its filters anew, which then count from 0 again.
      // ffmpeg's automatic rotation runs before our scaling, and fails when the size changes.
      ...(turned ? [] : ['-reinit_filter', '0']),
      ...['-threads', '1', '-an', '-sn', '-dn', '-i', fileUrl(path)],
    ],
    filters: [
      ...(turned ? [] : [...fitInto(width, height), `format=${pixelFormat}`]),
      ...(interlaced ? ['bwdif=mode=send_frame:deint=interlaced'] : []),
    ],
  };
}
