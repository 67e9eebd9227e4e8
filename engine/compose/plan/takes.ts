import type { Rect } from '../../../shared/framing/rectAt.ts';
import type { Panes } from '../video/framedFrames.ts';

/** Consecutive frames that one chain of filters frames: the same panes, of one size or zooming. */
export interface Take {
  from: number;
  count: number;
  /** The crop of every frame, for each pane. */
  panes: Rect[][];
}

/** A size that holds for less is part of a zoom. */
const STEADY_FRAMES = 10;

const sizes = (panes: Panes): string => panes.map(({ w, h }) => `${w.toFixed(2)}x${h.toFixed(2)}`).join(' ');

/** Whether the picture jumps between two frames: a zoom ends there, and the next one begins. */
const jumps = (before: Panes, after: Panes): boolean =>
  after.some(({ x, y, w }, i) => {
    const last = before[i]!;
    return Math.max(Math.abs(x - last.x), Math.abs(y - last.y), Math.abs(w - last.w)) > w / 10;
  });

export function takesOf(frames: readonly Panes[]): Take[] {
  const runs: { from: number; to: number; panes: number; steady: boolean }[] = [];
  for (let from = 0; from < frames.length; ) {
    const size = sizes(frames[from]!);
    let to = from + 1;
    while (to < frames.length && sizes(frames[to]!) === size) to++;
    const run = { from, to, panes: frames[from]!.length, steady: to - from >= STEADY_FRAMES };
    const last = runs.at(-1);
    const goesOn = last && !last.steady && !run.steady && last.panes === run.panes;
    if (goesOn && !jumps(frames[from - 1]!, frames[from]!)) last.to = to;
    else runs.push(run);
    from = to;
  }
  return runs.map(({ from, to, panes }) => ({
    from,
    count: to - from,
    panes: Array.from({ length: panes }, (_, pane) => frames.slice(from, to).map((frame) => frame[pane]!)),
  }));
}
