/*
 * Draws a file's pictures on a canvas at the dock's zoom or the scale it is given. Each pass picks
 * a tile tier, asks the media cache for the stretches in view and returns a painter that reads its
 * sheets from the cache. The pass runs again when the cache reports a change.
 */
import { FILMSTRIP_DEFAULT_TILE_W, FILMSTRIP_TILE_H } from '../../../../shared/media/filmstripTiers.ts';
import type { FilmstripTier } from '../../../../shared/records/media.ts';
import { paintTier, tileReachSec } from '../../../lib/timeline/media/paintMedia.ts';
import { drawnTileWidth, tierForScale } from '../../../lib/timeline/media/sheetGeometry.ts';
import { timelineMedia } from '../../../lib/timeline/media/timelineMedia.ts';
import { sliceWindows } from '../../../lib/timeline/mediaSlices.ts';
import styles from './TrackMedia.module.css';
import { type MediaProps, useMediaCanvas } from './useMediaCanvas.ts';

export interface FilmstripProps extends MediaProps {
  /** Decoded in place of the file. */
  proxyPath?: string | undefined;
  /** Draws what is there and asks for nothing: for the time of a drag. */
  holdRequests?: boolean;
}

const UNKNOWN_TILE = { tileW: FILMSTRIP_DEFAULT_TILE_W, tileH: FILMSTRIP_TILE_H };

/** A file's pictures along a track. */
export function Filmstrip(props: FilmstripProps) {
  const { path, proxyPath, durationSec, holdRequests } = props;
  const canvas = useMediaCanvas(props, ({ height, pxPerSec, slices }) => {
    // Until the cache knows the file's tile size, the default shape stands in.
    const { tileW, tileH } = timelineMedia.tileSize(path) ?? UNKNOWN_TILE;
    const tileWidth = drawnTileWidth(tileW, tileH, height);
    const tier = tierForScale(pxPerSec, tileWidth);

    // The check for slices matters below too: Math.min of no windows would give Infinity.
    if (!holdRequests && slices.length > 0) {
      const reachSec = tileReachSec(tier, pxPerSec, tileWidth);
      // Only the left side is widened, for a tile that starts before the window and reaches into
      // it: 10 to 20 s with a reach of 2 s becomes 8 to 20 s.
      const windows = sliceWindows(slices, pxPerSec).map((seen) => ({
        ...seen,
        fromSec: seen.fromSec - reachSec,
      }));
      // One span around all windows, gaps included: 8 to 20 s and 40 to 50 s give 8 to 50 s.
      const fromSec = Math.min(...windows.map((seen) => seen.fromSec));
      const toSec = Math.max(...windows.map((seen) => seen.toSec));
      timelineMedia.request({ path, proxyPath, durationSec, fromSec, toSec, tier, windows });
    }

    const sheet = (of: FilmstripTier, chunk: number) => timelineMedia.sheet(path, of, chunk);
    return (target) => {
      // The coarse tiles show through until the finer ones have come.
      for (const drawn of new Set<FilmstripTier>(['coarse', tier]))
        paintTier(target, { tier: drawn, tileWidth, durationSec, sheet });
    };
  });
  return <canvas ref={canvas} className={styles.canvas} data-filmstrip />;
}
