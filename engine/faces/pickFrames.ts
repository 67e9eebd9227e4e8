/** Times that one ffmpeg reads in one go, from the moment it seeks to. */
export interface FrameRun {
  startSec: number;
  times: number[];
}

/** Decoding across a longer gap takes more time than seeking anew. */
const LONGEST_GAP_SEC = 10;
/** The filter's text must fit into one argument. */
const MOST_TIMES = 1000;

/** Sorted times, cut into runs that are worth one ffmpeg each. */
export function frameRuns(times: readonly number[]): FrameRun[] {
  const runs: FrameRun[] = [];
  for (const time of times) {
    const run = runs.at(-1);
    const last = run?.times.at(-1);
    if (run && last !== undefined && time - last <= LONGEST_GAP_SEC && run.times.length < MOST_TIMES)
      run.times.push(time);
    else runs.push({ startSec: time, times: [time] });
  }
  return runs;
}

/** The n-th time for n = selected_n, as a tree, because a chain of a thousand `if`s would be walked for each frame. */
const nthTime = (times: readonly number[], first: number): string => {
  if (times.length === 1) return String(times[0]);
  const half = times.length >> 1;
  const middle = first + half;
  return `if(lt(selected_n,${middle}),${nthTime(times.slice(0, half), first)},${nthTime(times.slice(half), middle)})`;
};

/** The `select` expression that lets through the first frame at or after each time of the run, in order. */
export function selectFrames({ startSec, times }: FrameRun): string {
  const fromStart = times.map((time) => Math.round((time - startSec) * 1000) / 1000);
  return `lt(selected_n,${times.length})*gte(t+0.002,${nthTime(fromStart, 0)})`;
}
