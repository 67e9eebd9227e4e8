import type { RunRoutes } from '../lib/runs/routeRunEvent.ts';

/** Which store hears of which run, in the order in which they are asked. */
export const RUN_ROUTES: RunRoutes = { owners: [] };
