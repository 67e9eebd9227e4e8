import type { FilmstripTier } from '../records/media.ts';

interface FilmstripTierFacts {
  /** Seconds from one tile to the next. */
  intervalSec: number;
  /** Seconds of the source on one sheet. */
  chunkSec: number;
}

/** The densities in which a source's filmstrip is made; each sheet covers one chunk of its tier. */
export const FILMSTRIP_TIERS: Readonly<Record<FilmstripTier, FilmstripTierFacts>> = {
  coarse: { intervalSec: 4, chunkSec: 384 },
  mid: { intervalSec: 1, chunkSec: 96 },
  fine: { intervalSec: 0.25, chunkSec: 24 },
};

/** What is made and loaded first: the smaller, the more urgent. */
export const TIER_PRIORITY: Readonly<Record<FilmstripTier, number>> = { coarse: 0, mid: 1, fine: 2 };

export const FILMSTRIP_TILE_H = 72;
/** Stands in while a source's own picture size isn't known. */
export const FILMSTRIP_DEFAULT_TILE_W = 128;
