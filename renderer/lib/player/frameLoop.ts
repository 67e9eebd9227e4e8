export interface FrameScheduler {
  /** Asks for one call; the id is never 0. */
  request(callback: () => void): number;
  cancel(id: number): void;
}

/** The display's own frames. */
const rafScheduler: FrameScheduler = {
  request: (callback) => requestAnimationFrame(callback),
  cancel: (id) => cancelAnimationFrame(id),
};

export interface FrameLoop {
  kick(): void;
  /** Stops the loop permanently. */
  stop(): void;
  readonly pending: boolean;
}

/**
 * Calls `frame` once per display frame while `live` is true. `kick` starts the loop, and restarts it after it idled.
 */
export function createFrameLoop(
  frame: () => void,
  live: () => boolean,
  scheduler: FrameScheduler = rafScheduler,
): FrameLoop {
  let request = 0;
  let isStopped = false;

  function kick(): void {
    if (!isStopped && request === 0) request = scheduler.request(run);
  }

  function run(): void {
    request = 0;
    try {
      frame();
    } finally {
      // Also after a failure: one broken frame must not freeze the picture.
      if (!isStopped && live()) kick();
    }
  }

  return {
    kick,
    stop() {
      isStopped = true;
      if (request !== 0) scheduler.cancel(request);
      request = 0;
    },
    get pending() {
      return request !== 0;
    },
  };
}
