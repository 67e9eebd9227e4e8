import { even } from '../../../shared/framing/rounding.ts';
import {
  FILMSTRIP_DEFAULT_TILE_W,
  FILMSTRIP_TIERS,
  FILMSTRIP_TILE_H,
} from '../../../shared/media/filmstripTiers.ts';
import type { FilmstripTier } from '../../../shared/records/media.ts';

/** Wider pictures are refused by some decoders. */
const MAX_SHEET_PX = 16_384;

export interface TileSize {
  tileW: number;
  tileH: number;
}

interface PictureShape {
  width: number;
  height: number;
  sampleAspect: unknown;
  /** Degrees by which the picture is turned for display. */
  rotation: number;
}

export const tilesPerSheet = (tier: FilmstripTier): number => {
  const { chunkSec, intervalSec } = FILMSTRIP_TIERS[tier];
  return Math.max(1, Math.round(chunkSec / intervalSec));
};

const maxTilesPerSheet = Math.max(...(Object.keys(FILMSTRIP_TIERS) as FilmstripTier[]).map(tilesPerSheet));

const maxTileW = (): number => 2 * Math.floor(MAX_SHEET_PX / maxTilesPerSheet / 2);

/** Width over height of one stored pixel; 1 when it isn't told. */
function parseSar(text: unknown): number {
  const [, over, under] = (typeof text === 'string' && /^(\d+)[:/](\d+)$/.exec(text.trim())) || [];
  return Number(over) > 0 && Number(under) > 0 ? Number(over) / Number(under) : 1;
}

/** The size of a filmstrip's tiles, in the proportions in which the source is shown. */
export function tileSizeFor({ width, height, sampleAspect, rotation }: PictureShape): TileSize {
  const stored = [width * parseSar(sampleAspect), height] as const;
  const isUpended = Math.abs(Math.round(rotation)) % 180 === 90;
  const [shownW, shownH] = isUpended ? [stored[1], stored[0]] : stored;
  const aspect = shownW > 0 && shownH > 0 ? shownW / shownH : FILMSTRIP_DEFAULT_TILE_W / FILMSTRIP_TILE_H;
  const wanted = even(FILMSTRIP_TILE_H * aspect);
  const cap = maxTileW();
  return wanted <= cap
    ? { tileW: wanted, tileH: FILMSTRIP_TILE_H }
    : { tileW: cap, tileH: even(cap / aspect) };
}
