import { centreCropTimeline } from '../../../shared/framing/wholeShot.ts';
import { MIN_CROP_H } from './applyZooms.ts';
import { SNAP_SCALE } from './zoomList.ts';

/** Whether a source is large enough for the zooms of automatic editing; one of unknown size counts as large enough. */
export function canZoom(dims: { width: number; height: number } | null | undefined): boolean {
  if (!dims) return true;
  const height = centreCropTimeline(dims.width, dims.height, 1).segments[0]?.crops[0]?.h ?? 0;
  return height >= Math.round(MIN_CROP_H * SNAP_SCALE);
}
