/*
 * Cuts a source into sheets of a tier's fixed length and tells which stretch one sheet covers and
 * how many tiles it fills.
 */
import { clamp } from '../../../shared/general/clamp.ts';
import { FILMSTRIP_TIERS } from '../../../shared/media/filmstripTiers.ts';
import type { FilmstripTier } from '../../../shared/records/media.ts';
import { tilesPerSheet } from './tileSize.ts';

export interface ChunkPlan {
  startSec: number;
  lenSec: number;
  /** Tiles that carry a picture. */
  count: number;
  intervalSec: number;
}

/** What one sheet shows of a source; null past its end. */
export function chunkPlan(tier: FilmstripTier, chunk: number, durationSec: number): ChunkPlan | null {
  const { intervalSec, chunkSec } = FILMSTRIP_TIERS[tier];
  const startSec = chunk * chunkSec;
  if (!Number.isFinite(durationSec) || startSec >= durationSec) return null;
  const lenSec = Math.min(chunkSec, durationSec - startSec);
  // A remainder of 16 s at 0.25 s gives 64 tiles; the small subtraction keeps a division error
  // from adding one more.
  const tiles = Math.ceil(lenSec / intervalSec - 1e-9);
  return { startSec, lenSec, count: clamp(tiles, 1, tilesPerSheet(tier)), intervalSec };
}
