import { FILMSTRIP_TIERS } from '../../../../shared/media/filmstripTiers.ts';
import type { FilmstripTier } from '../../../../shared/records/media.ts';
import type { MediaSlice } from '../mediaSlices.ts';
import type { SheetEntry } from './mediaCache.ts';
import { chunksCovering, tileStride, tilesInWindow } from './sheetGeometry.ts';
import { type WaveformView, waveformBars } from './waveformBars.ts';

const BAR_WIDTH = 1;
const BAR_STEP = 2;
/** The share of a track's height that the bars may use. */
export const WAVE_BAND = 0.4;

/** A cleared canvas, and where on it the source is to show. */
export interface TrackCanvas {
  context: CanvasRenderingContext2D;
  /** Device pixels per CSS pixel. */
  ratio: number;
  /** In device pixels. */
  height: number;
  pxPerSec: number;
  slices: readonly MediaSlice[];
}

interface FilmstripTiles {
  tier: FilmstripTier;
  /** In CSS pixels. */
  tileWidth: number;
  durationSec: number;
  sheet(tier: FilmstripTier, chunk: number): SheetEntry<CanvasImageSource> | undefined;
}

/** The source seconds by which a drawn tile may begin before the stretch that it reaches into. */
export const tileReachSec = (tier: FilmstripTier, pxPerSec: number, tileWidth: number): number =>
  tileStride(tier, pxPerSec, tileWidth) * FILMSTRIP_TIERS[tier].intervalSec;

/** Each drawn tile repeats until the next one begins, so that the strip has no gaps. */
export function paintTier(
  { context, ratio, height, pxPerSec, slices }: TrackCanvas,
  { tier, tileWidth, durationSec, sheet }: FilmstripTiles,
): void {
  const stride = tileStride(tier, pxPerSec, tileWidth);
  const reachSec = tileReachSec(tier, pxPerSec, tileWidth);
  const tilePx = Math.max(1, Math.round(tileWidth * ratio));
  for (const { leftPx, widthPx, fromSec } of slices) {
    const toSec = Math.min(durationSec, fromSec + widthPx / pxPerSec);
    const xOf = (sourceSec: number) => Math.round((leftPx + (sourceSec - fromSec) * pxPerSec) * ratio);
    const sliceLeft = xOf(Math.max(0, fromSec));
    for (const chunk of chunksCovering(tier, fromSec - reachSec, toSec, durationSec)) {
      const entry = sheet(tier, chunk);
      if (!entry) continue;
      const { tileW, tileH } = entry.sheet;
      const shrink = tileW / tilePx;
      for (const { index, timeSec } of tilesInWindow(entry.sheet, fromSec, toSec, stride)) {
        const end = xOf(Math.min(toSec, timeSec + reachSec));
        for (let x = xOf(timeSec); x < end; x += tilePx) {
          // Cropped by hand: a clip path for each of hundreds of slices is slow.
          const left = Math.max(x, sliceLeft);
          const width = Math.min(x + tilePx, end) - left;
          const sourceX = index * tileW + (left - x) * shrink;
          if (width > 0)
            context.drawImage(entry.image, sourceX, 0, width * shrink, tileH, left, 0, width, height);
        }
      }
    }
  }
}

export function paintWaveform(
  { context, ratio, height, pxPerSec, slices }: TrackCanvas,
  wave: WaveformView,
): void {
  const barPx = Math.max(1, Math.round(BAR_WIDTH * ratio));
  for (const { leftPx, widthPx, fromSec } of slices) {
    const count = Math.max(1, Math.floor(widthPx / BAR_STEP));
    const limit = Math.round((leftPx + widthPx) * ratio);
    waveformBars(wave, fromSec, fromSec + (count * BAR_STEP) / pxPerSec, count).forEach((fraction, i) => {
      const x = Math.round((leftPx + i * BAR_STEP) * ratio);
      const barHeight = Math.max(1, Math.round(fraction * height * WAVE_BAND));
      if (fraction > 0 && x < limit)
        context.fillRect(x, height - barHeight, Math.min(barPx, limit - x), barHeight);
    });
  }
}
