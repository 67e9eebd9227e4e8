import { isNum, isRec } from '../general/typeGuards.ts';
import { isIndex, isNumList } from './planFields.ts';

const isWindow = (value: unknown): boolean =>
  isNumList(value) && value.length === 2 && (value[0] as number) < (value[1] as number);

/** The number of scores of a camera's samples; null when the entry is malformed. */
function scoreCount(entry: unknown): number | null {
  if (!isRec(entry)) return null;
  const { scores, windows, faceStats } = entry;
  if (!isNumList(scores) || !Array.isArray(windows) || !windows.every(isWindow)) return null;
  if ((scores.length === 0) !== (windows.length === 0)) return null;
  if (!Array.isArray(faceStats) || faceStats.length !== 3) return null;
  return faceStats.every((value) => isNum(value) && value >= 0) && isIndex(faceStats[2])
    ? scores.length
    : null;
}

/** The wide camera of a cut made from samples; null when the block isn't whole. */
function sampledWideOf(block: unknown, cameraCount: number): number | null {
  if (!isRec(block) || block.version !== 1 || !isRec(block.cameras)) return null;
  if (!isIndex(block.wide) || block.wide >= cameraCount) return null;
  const entries = Object.entries(block.cameras);
  if (entries.length !== cameraCount) return null;
  if (!entries.every(([key]) => /^(0|[1-9]\d*)$/.test(key) && Number(key) < cameraCount)) return null;
  const counts = new Set(entries.map(([, entry]) => scoreCount(entry)));
  counts.delete(0);
  return counts.has(null) || counts.size > 1 ? null : block.wide;
}

/** Whether the cameras were analysed in full. */
export const hasScores = (plan: { scores?: unknown }): boolean =>
  isRec(plan.scores) && Object.keys(plan.scores).length > 0;

/** A full analysis never counts as sampled, whatever block an earlier run left in it. */
export const trustedSampledWide = (
  plan: { scores?: unknown; sampled?: unknown },
  cameraCount: number,
): number | null => (hasScores(plan) ? null : sampledWideOf(plan.sampled, cameraCount));
