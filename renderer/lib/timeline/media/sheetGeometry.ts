import { clamp } from '../../../../shared/general/clamp.ts';
import { FILMSTRIP_TIERS } from '../../../../shared/media/filmstripTiers.ts';
import type { FilmstripSheet, FilmstripTier } from '../../../../shared/records/media.ts';

export interface SourceWindow {
  fromSec: number;
  toSec: number;
}

/** The sheets of a tier that show a stretch of the source. */
export function chunksCovering(
  tier: FilmstripTier,
  fromSec: number,
  toSec: number,
  durationSec: number,
): number[] {
  if (!(durationSec > 0 && toSec > 0)) return [];
  const { chunkSec } = FILMSTRIP_TIERS[tier];
  const from = clamp(fromSec, 0, durationSec);
  const first = Math.floor(from / chunkSec);
  // A stretch that ends exactly where a sheet begins doesn't need that sheet.
  const last = Math.floor(Math.max(from, Math.min(toSec, durationSec) - 1e-6) / chunkSec);
  const chunks: number[] = [];
  for (let chunk = first; chunk <= last; chunk++) chunks.push(chunk);
  return chunks;
}

/** Every n-th tile of a sheet that reaches into a stretch. Counted from the source's start, so that panning keeps them. */
export function tilesInWindow(
  { startSec, intervalSec, count }: FilmstripSheet,
  fromSec: number,
  toSec: number,
  stride: number,
): { index: number; timeSec: number }[] {
  if (!(intervalSec > 0)) return [];
  const step = Math.max(1, Math.floor(stride));
  const firstOrdinal = Math.round(startSec / intervalSec);
  const tiles = [];
  for (let index = (step - (firstOrdinal % step)) % step; index < count; index += step) {
    const timeSec = startSec + index * intervalSec;
    if (timeSec > toSec) break;
    if (timeSec + intervalSec * step >= fromSec) tiles.push({ index, timeSec });
  }
  return tiles;
}

/** Every how-manyth tile is drawn, so that tiles don't crowd. */
export function tileStride(tier: FilmstripTier, pxPerSec: number, tileWidthPx: number): number {
  const spacing = FILMSTRIP_TIERS[tier].intervalSec * pxPerSec;
  return spacing > 0 ? Math.max(1, Math.ceil(Math.max(1, tileWidthPx) / spacing)) : 1;
}

/** The coarse sheets to keep ready around the view. */
export function coarseBand(
  { fromSec, toSec, durationSec }: SourceWindow & { durationSec: number },
  budget: number,
): number[] {
  const all = chunksCovering('coarse', 0, durationSec, durationSec);
  if (all.length <= budget) return all;
  const centre = Math.floor((fromSec + toSec) / 2 / FILMSTRIP_TIERS.coarse.chunkSec);
  const start = clamp(centre - Math.floor(budget / 2), 0, all.length - budget);
  return all.slice(start, start + budget);
}

export const drawnTileWidth = (tileW: number, tileH: number, trackHeight: number): number =>
  tileW > 0 && tileH > 0 && trackHeight > 0 ? (tileW * trackHeight) / tileH : 0;

/** The finest tier whose tiles stand at least half a tile apart. */
export const tierForScale = (pxPerSec: number, tileWidthPx: number): FilmstripTier =>
  (['fine', 'mid'] as const).find(
    (tier) => FILMSTRIP_TIERS[tier].intervalSec * pxPerSec >= Math.max(1, tileWidthPx) / 2,
  ) ?? 'coarse';
