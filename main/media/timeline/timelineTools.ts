import type { MediaTools, ToolAnswer, ToolOptions } from '../tools/mediaTools.ts';

const MAX_CONCURRENT_FFMPEG = 2;

/** The runs behind the timeline's pictures and sound: two at a time, the most urgent first. */
export interface TimelineTools {
  /** Does the work when a place is free; the smaller the priority, the sooner. */
  inSlot<T>(priority: number, work: () => Promise<T>): Promise<T>;
  runFfmpeg(args: readonly string[], options?: Pick<ToolOptions, 'onOutput'>): Promise<ToolAnswer>;
  killTimelineFfmpeg(): void;
}

export function createTimelineTools(tools: MediaTools): TimelineTools {
  const quitting = new AbortController();
  const waiting: { priority: number; start: () => void }[] = [];
  let taken = 0;

  const acquireSlot = (priority: number): Promise<void> => {
    if (taken < MAX_CONCURRENT_FFMPEG) {
      taken++;
      return Promise.resolve();
    }
    return new Promise((start) => {
      const behind = waiting.findIndex((other) => other.priority > priority);
      waiting.splice(behind < 0 ? waiting.length : behind, 0, { priority, start });
    });
  };
  /** Hands the slot directly to the next waiting task, so that a new caller can't jump the queue. */
  const releaseSlot = (): void => {
    const next = waiting.shift();
    if (next) next.start();
    else taken--;
  };

  return {
    async inSlot(priority, work) {
      await acquireSlot(priority);
      try {
        return await work();
      } finally {
        releaseSlot();
      }
    },
    runFfmpeg: (args, options) => tools.run('ffmpeg', args, { ...options, signal: quitting.signal }),
    killTimelineFfmpeg: () => quitting.abort(new Error('the app is quitting')),
  };
}
