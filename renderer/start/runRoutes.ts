import type { RunRoutes } from '../lib/runs/routeRunEvent.ts';
import { settleEditRun } from '../store/editor/editRuns.ts';
import { useHistory } from '../store/exports/useHistory.ts';

/** Which store hears of which run, in the order in which they are asked. */
export const RUN_ROUTES: RunRoutes = {
  owners: [],
  record: useHistory.getState().record,
  ended: settleEditRun,
};
