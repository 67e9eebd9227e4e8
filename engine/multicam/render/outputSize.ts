import { even } from '../../../shared/framing/rounding.ts';
import type { Size } from '../../compose/video/paneFilters.ts';
import type { VideoFacts } from '../../ffmpeg/mediaFacts.ts';
import { shownSize } from '../../scan/sampling.ts';

const shortSideOf = ({ width, height }: Size): number => Math.min(width, height);

/** The shape of one camera with this short side, but no larger than the sharpest of them all can fill. */
export function outputSize(shape: VideoFacts, all: readonly VideoFacts[], shortSide: number): Size {
  const shown = shownSize(shape);
  const scale = Math.min(shortSide, Math.max(...all.map(shownSize).map(shortSideOf))) / shortSideOf(shown);
  return { width: even(shown.width * scale), height: even(shown.height * scale) };
}
