import type { PlayJump } from '../pieces/following.ts';
import { createFrameLoop, type FrameScheduler } from './frameLoop.ts';
import { type JumpSpan, jumpFrom, splitJumps } from './jumps.ts';
import { GUARD_EVENTS, kickOnMediaEvents } from './mediaEvents.ts';

/** A cut that begins this soon is taken at once: a frame later its first sounds would be heard. */
export const CUT_LOOKAHEAD_SEC = 0.04;

type GuardedElement = Pick<
  HTMLMediaElement,
  'paused' | 'currentTime' | 'addEventListener' | 'removeEventListener'
>;

export type OnSkip = (to: number, kind?: PlayJump['kind']) => void;

interface CutGuard {
  setSpans(spans: readonly JumpSpan[]): void;
  stop(): void;
}

/** Moves an element that plays over everything that must not be heard or seen. */
export function guardCuts(
  element: GuardedElement,
  spans: readonly JumpSpan[],
  onSkip: OnSkip,
  scheduler?: FrameScheduler,
): CutGuard {
  let plan = splitJumps(spans);

  function check(): void {
    if (element.paused) return;
    const jump = jumpFrom(element.currentTime, plan, CUT_LOOKAHEAD_SEC);
    if (!jump) return;
    if (jump.seek) element.currentTime = jump.to;
    if (jump.kind) onSkip(jump.to, jump.kind);
    else onSkip(jump.to);
  }

  const loop = createFrameLoop(check, () => !element.paused, scheduler);
  const unlisten = kickOnMediaEvents(
    [element],
    () => {
      check();
      loop.kick();
    },
    GUARD_EVENTS,
  );
  if (!element.paused) loop.kick();

  return {
    setSpans(next) {
      plan = splitJumps(next);
      loop.kick();
    },
    stop() {
      unlisten();
      loop.stop();
    },
  };
}

export interface CutGuardHandle {
  /** Guards this element from now on, or none. */
  attach(element: GuardedElement | null): void;
  update(spans: readonly JumpSpan[], onSkip: OnSkip): void;
}

/** One player's guard: it follows the player's element, and its spans and callback may change at any time. */
export function createCutGuardHandle(scheduler?: FrameScheduler): CutGuardHandle {
  let guard: CutGuard | null = null;
  let spans: readonly JumpSpan[] = [];
  let onSkip: OnSkip = () => {};
  return {
    attach(element) {
      guard?.stop();
      guard = element && guardCuts(element, spans, (...skip) => onSkip(...skip), scheduler);
    },
    update(nextSpans, nextOnSkip) {
      spans = nextSpans;
      onSkip = nextOnSkip;
      guard?.setSpans(spans);
    },
  };
}
