/** How many launches wait for the host to tell their run's id. */
let starting = 0;
let deferred: (() => void)[] = [];

/** A run's first events, even its end, can overtake the answer that tells its id. True when `route` was kept. */
export function deferWhileStarting(route: () => void): boolean {
  if (starting > 0) deferred.push(route);
  return starting > 0;
}

/** Events that nobody owns while `start` runs are routed again when it has ended. */
export async function deferringEvents<T>(start: () => Promise<T>): Promise<T> {
  starting += 1;
  try {
    return await start();
  } finally {
    starting -= 1;
    const routes = deferred;
    deferred = [];
    for (const route of routes) route();
  }
}
