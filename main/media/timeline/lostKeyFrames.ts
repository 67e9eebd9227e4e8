import { seekArgs } from '../../../shared/media/seekArgs.ts';
import type { SheetJob } from './filmstripArgs.ts';
import type { TimelineTools } from './timelineTools.ts';

/** Filters that print the time of each frame which leaves the decoder; only frames with metadata are printed. */
export const PRINT_FRAME_TIMES = ['metadata=mode=add:key=seen:value=1', 'metadata=mode=print:file=-'];

/** The times of the key frames that the file holds, read without decoding. */
async function storedKeyTimes(timeline: TimelineTools, { input, plan }: SheetJob): Promise<number[]> {
  const { output } = await timeline.runFfmpeg([
    ...['-v', 'error', '-nostdin', '-discard', 'nokey', ...seekArgs(plan.startSec), '-i', input],
    ...['-t', String(plan.lenSec), '-map', '0:V:0', '-c', 'copy', '-f', 'framecrc', '-'],
  ]);
  const [, ticks, perSec] = /^#tb 0: (\d+)\/(\d+)/m.exec(output) ?? [];
  // Only packets that are more or less than plain key frames have their flags printed.
  const keyPackets = output.split('\n').filter((line) => line.startsWith('0,') && !line.includes('F=0x0'));
  return keyPackets.map((line) => (Number(line.split(',')[2]) * Number(ticks)) / Number(perSec));
}

/**
 * Whether decoding key frames alone lost or swapped some, given what `PRINT_FRAME_TIMES` printed. In open-GOP H.264 the
 * order of pictures is counted across key frames, and the decoder drops those that seem to come too late.
 */
export async function lostKeyFrames(
  timeline: TimelineTools,
  job: SheetJob,
  printed: string,
): Promise<boolean> {
  const { count, intervalSec } = job.plan;
  const lastTileSec = (count - 1) * intervalSec;
  const decoded = Array.from(printed.matchAll(/pts_time:(\S+)/g), ([, sec]) => Number(sec));
  const gaps = decoded.map((sec, i) => sec - (decoded[i - 1] ?? 0));
  // A single picture for a whole sheet is no filmstrip either.
  if (decoded.length < 2 || gaps.slice(1).some((gap) => gap < 0)) return true;
  if (Math.max(...gaps, lastTileSec - (decoded.at(-1) ?? 0)) <= intervalSec) return false;

  // Wide gaps may also be the file's own. One frame of grace: the two runs round the chunk's ends differently.
  const countShown = (times: number[]) => times.filter((sec) => sec >= 0 && sec <= lastTileSec).length;
  const stored = await storedKeyTimes(timeline, job).catch(() => []);
  return countShown(stored) > countShown(decoded) + 1;
}
