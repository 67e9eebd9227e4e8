import { fileRuns, type PlacedFile } from '../placement.ts';
import type { Played } from './masterSound.ts';
import type { SlowZoom } from './slowZoom.ts';

export interface PlayedShot extends Played {
  /** The shot's camera, then those that stand in where it has no picture. */
  cameras: readonly number[];
  zoom?: SlowZoom;
}

/** Consecutive output frames that one ffmpeg makes from one file; black ones where there is none. */
export interface ShotPart {
  file: PlacedFile | null;
  /** When its first frame begins. */
  masterSec: number;
  /** That frame's number in the output. */
  at: number;
  count: number;
  zoom?: SlowZoom;
}

/** Holding a picture so long is less disturbing than a flash of another camera. */
const HELD_SEC = 0.25;
/** Longer parts gain nothing, and within one a drifting clock moves by less than a millisecond. */
const PART_SEC = 12;
const SHORTEST_PART_SEC = 3;

/**
 * Divides the shots by frame number. Each frame belongs to the shot in which its middle lies: rounding every shot by
 * itself would let the picture run away from the sound.
 */
export function shotParts(
  shots: readonly PlayedShot[],
  files: readonly PlacedFile[],
  fps: number,
  atOnce: number,
): ShotPart[] {
  const frameAt = (outputSec: number): number => Math.ceil(outputSec * fps - 0.5 - 1e-6);
  const totalSec = shots.reduce((sum, { start, end }) => sum + end - start, 0);
  const longest = fps * Math.min(PART_SEC, Math.max(SHORTEST_PART_SEC, totalSec / atOnce));
  let made = 0;
  return shots.flatMap((shot) =>
    fileRuns(files, shot.cameras, shot, HELD_SEC).flatMap(({ end, file }) => {
      const first = made;
      made = Math.max(first, frameAt(shot.at + end - shot.start));
      const count = Math.ceil((made - first) / longest);
      const border = (index: number): number => first + Math.round(((made - first) * index) / count);
      return Array.from({ length: count }, (_, index) => ({
        file,
        masterSec: shot.start + border(index) / fps - shot.at,
        at: border(index),
        count: border(index + 1) - border(index),
        zoom: shot.zoom,
      }));
    }),
  );
}
