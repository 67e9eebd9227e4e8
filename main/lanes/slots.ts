/** Given to a caller whose queued work was dropped before it started. */
class SlotDropped extends Error {
  override readonly name = 'SlotDropped';

  constructor() {
    super('dropped from the queue before it started');
  }
}

export const isSlotDropped = (error: unknown): error is SlotDropped => error instanceof SlotDropped;

interface Waiter {
  tag: unknown;
  background: boolean;
  start: () => void;
  fail: (error: Error) => void;
}

type TagTest = (tag: unknown) => boolean;

export interface Slots {
  /** Runs the task when a lane is free. Background work keeps one lane free for what a person waits for. */
  run<T>(task: () => Promise<T>, tag?: unknown, options?: { background?: boolean }): Promise<T>;
  /** Fails the queued work whose tag matches with `SlotDropped`; answers how many. */
  dropWaiting(match: TagTest): number;
  /** Turns queued background work whose tag matches into foreground work; answers how many. */
  promote(match: TagTest): number;
  readonly active: number;
  readonly waiting: number;
}

/** A set of lanes: at most `limit` tasks run at once, the rest wait their turn. */
export function createSlots(limit: number): Slots {
  const backgroundCeiling = Math.max(1, limit - 1);
  let queue: Waiter[] = [];
  let active = 0;

  const nextWaiter = (): Waiter | undefined => {
    const foreground = active < limit ? queue.find((waiter) => !waiter.background) : undefined;
    if (foreground) return foreground;
    return active < backgroundCeiling ? queue.find((waiter) => waiter.background) : undefined;
  };

  const serve = () => {
    for (let waiter = nextWaiter(); waiter; waiter = nextWaiter()) {
      queue = queue.filter((other) => other !== waiter);
      waiter.start();
    }
  };

  const mayStartNow = (background: boolean) =>
    background
      ? active < backgroundCeiling && queue.length === 0
      : active < limit && queue.every((waiter) => waiter.background);

  const start = async <T>(task: () => Promise<T>): Promise<T> => {
    active++;
    try {
      return await task();
    } finally {
      active--;
      serve();
    }
  };

  return {
    run<T>(task: () => Promise<T>, tag?: unknown, { background = false } = {}) {
      if (mayStartNow(background)) return start(task);
      return new Promise<T>((resolve, reject) => {
        queue.push({ tag, background, start: () => void start(task).then(resolve, reject), fail: reject });
      });
    },
    dropWaiting(match) {
      const dropped = queue.filter((waiter) => match(waiter.tag));
      queue = queue.filter((waiter) => !dropped.includes(waiter));
      for (const waiter of dropped.reverse()) waiter.fail(new SlotDropped());
      return dropped.length;
    },
    promote(match) {
      const promoted = queue.filter((waiter) => waiter.background && match(waiter.tag));
      for (const waiter of promoted) waiter.background = false;
      if (promoted.length > 0) serve();
      return promoted.length;
    },
    get active() {
      return active;
    },
    get waiting() {
      return queue.length;
    },
  };
}
