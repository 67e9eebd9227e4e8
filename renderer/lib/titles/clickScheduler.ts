import { firstWhere } from '../../../shared/cuts/firstWhere.ts';
import type { FrameScheduler } from '../player/frameLoop.ts';
import type { Transport } from '../player/transport.ts';
import { followTypingTime } from './stageTypewriter.ts';

const TYPING_LOOKAHEAD_S = 0.1;
/** A longer gap between two frames, or a larger step back, is a seek. */
const TYPING_MAX_FRAME_GAP_S = 0.25;
const TYPING_MAX_BACKSTEP_S = 0.05;
/** A click that is later than this is skipped. */
const LATE_TOLERANCE_S = 0.03;

export interface ClickSink {
  /** Plays the title's click number `k`. */
  play(k: number, delaySec: number): void;
  /** Stops every click that is queued or sounding. */
  cancel(): void;
}

/** Hands each click to the sink shortly before it is due, so that it sounds on time between two frames. */
export function createClickScheduler(times: readonly number[], sink: ClickSink) {
  let last: number | null = null;
  let next = 0;
  return {
    frame(t: number): void {
      if (last === null || last - t > TYPING_MAX_BACKSTEP_S || t - last > TYPING_MAX_FRAME_GAP_S) {
        sink.cancel();
        next = firstWhere(times, (time) => time > t);
      }
      last = t;
      for (; next < times.length && times[next]! <= t + TYPING_LOOKAHEAD_S; next++) {
        const delay = times[next]! - t;
        if (delay >= -LATE_TOLERANCE_S) sink.play(next, Math.max(0, delay));
      }
    },
    reset(): void {
      sink.cancel();
      last = null;
    },
  };
}

/** Plays a title's clicks while the transport plays. Returns the function that stops them. */
export function startTypewriterSound(
  transport: Transport,
  times: readonly number[],
  exportStart: number,
  sink: ClickSink,
  scheduler?: FrameScheduler,
): () => void {
  const clicks = createClickScheduler(times, sink);
  const follow = (t: number, playing: boolean) => (playing ? clicks.frame(t) : clicks.reset());
  const stop = followTypingTime(transport, exportStart, follow, scheduler);
  return () => {
    stop();
    clicks.reset();
  };
}
