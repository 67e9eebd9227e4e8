import type { FrameRun } from '../plan/frameRuns.ts';
import { type Take, takesOf } from '../plan/takes.ts';
import type { Panes } from './framedFrames.ts';

/** Consecutive output frames that one ffmpeg makes, reading one source forwards. */
export interface Part {
  source: number;
  /** The first output frame. */
  at: number;
  count: number;
  runs: FrameRun[];
  takes: Take[];
}

/** Decoding over a longer gap costs more than starting anew behind it. */
const LONGEST_GAP_SEC = 8;
/** Longer parts gain nothing: starting one costs a tenth of a second. */
const PART_SEC = 12;
/** Every take holds its own buffers. */
const MOST_TAKES = 12;

/** Runs that one reader of the source can take one after another. */
function chains(runs: readonly FrameRun[], longestGap: number): FrameRun[][] {
  const found: FrameRun[][] = [];
  for (const run of runs) {
    const chain = found.at(-1);
    const last = chain?.at(-1);
    const gap = last && last.source === run.source ? run.from - last.from - last.count : -1;
    if (chain && gap >= 0 && gap <= longestGap) chain.push(run);
    else found.push([run]);
  }
  return found;
}

const clip = (runs: readonly FrameRun[], from: number, to: number): FrameRun[] =>
  runs.flatMap((run) => {
    const [at, end] = [Math.max(run.at, from), Math.min(run.at + run.count, to)];
    return end > at ? [{ ...run, at, count: end - at, from: run.from + at - run.at }] : [];
  });

/**
 * Cuts the output into equal parts, as many as are made at once or a multiple of it: all workers then end together,
 * and in a long output a hard part doesn't keep the others waiting.
 */
export function partsOf(
  runs: readonly FrameRun[],
  frames: readonly Panes[],
  { atOnce, fps }: { atOnce: number; fps: number },
): Part[] {
  const rounds = Math.max(1, Math.round(frames.length / atOnce / (PART_SEC * fps)));
  const longest = Math.max(Math.ceil(frames.length / atOnce / rounds), Math.round(fps));
  const part = (chain: readonly FrameRun[], from: number, to: number): Part[] => {
    const takes = takesOf(frames.slice(from, to));
    if (takes.length > MOST_TAKES) {
      const middle = (from + to) >> 1;
      return [...part(chain, from, middle), ...part(chain, middle, to)];
    }
    return [{ source: chain[0]!.source, at: from, count: to - from, runs: clip(chain, from, to), takes }];
  };
  return chains(runs, LONGEST_GAP_SEC * fps).flatMap((chain) => {
    const first = chain[0]!.at;
    const length = chain.reduce((sum, { count }) => sum + count, 0);
    const pieces = Math.max(1, Math.round(length / longest));
    const border = (index: number): number => first + Math.round((length * index) / pieces);
    return Array.from({ length: pieces }, (_, i) => part(chain, border(i), border(i + 1))).flat();
  });
}
