import { seekArgs } from '../../../shared/media/seekArgs.ts';
import type { FilmstripTier } from '../../../shared/records/media.ts';
import { jpegColours } from '../jpegColours.ts';
import type { ChunkPlan } from './chunkPlan.ts';
import { PRINT_FRAME_TIMES } from './lostKeyFrames.ts';
import { type TileSize, tilesPerSheet } from './tileSize.ts';

export interface SheetJob {
  input: string;
  output: string;
  tier: FilmstripTier;
  plan: ChunkPlan;
  tile: TileSize;
  hdr?: string | undefined;
}

interface SheetWay {
  hwDecode: boolean;
  /** Decodes every frame: for a chunk whose key frames gave no sheet, or a wrong one. */
  everyFrame: boolean;
}

/**
 * Threads by frame would hand every skipped frame from one to the next, which takes half of the whole time. Dropping
 * them unread ("-discard nokey") is no way: HEVC then loses its order.
 */
const KEY_FRAMES_ONLY = ['-thread_type', 'slice', '-skip_frame', 'nokey'];

const secArg = (seconds: number): string =>
  Number.isInteger(seconds) ? String(seconds) : seconds.toFixed(3);

const rateArg = (intervalSec: number): string =>
  Number.isInteger(1 / intervalSec) ? String(1 / intervalSec) : `1/${intervalSec}`;

/** One row of tiles. Decoding key frames alone is what makes the coarse tier of a long recording quick. */
export function filmstripArgs({ input, output, tier, plan, tile, hdr }: SheetJob, way: SheetWay): string[] {
  const keysOnly = tier === 'coarse' && !way.everyFrame;
  const filters = [
    // The padding gives the last key frame a length: without one, `fps` drops it.
    ...(keysOnly ? [...PRINT_FRAME_TIMES, `tpad=stop_mode=clone:stop_duration=${plan.intervalSec}`] : []),
    // Without a start the first key frame after the chunk's begin would take the place of tile 0, and shift the rest.
    // Rounded up, a tile is the frame at its own time and not one half an interval later.
    `fps=${rateArg(plan.intervalSec)}:start_time=0${keysOnly ? '' : ':round=up'}${way.everyFrame ? ':eof_action=pass' : ''}`,
    `scale=${tile.tileW}:${tile.tileH}`,
    ...jpegColours(hdr),
    // The last key frame stands for what follows it: the chunk's last tiles would stay black.
    'tpad=stop=-1:stop_mode=clone',
    `trim=end_frame=${plan.count}`,
    `tile=${tilesPerSheet(tier)}x1`,
  ];
  return [
    ...['-y', '-v', 'error', '-nostdin'],
    ...(way.hwDecode ? ['-hwaccel', 'videotoolbox'] : []),
    ...(keysOnly ? KEY_FRAMES_ONLY : []),
    ...seekArgs(plan.startSec),
    ...['-i', input, '-t', secArg(plan.lenSec), '-map', '0:V:0', '-an'],
    ...['-vf', filters.join(','), '-frames:v', '1', '-q:v', '5', '-f', 'image2', output],
  ];
}
