import type { RunRoutes } from '../lib/runs/routeRunEvent.ts';
import { settleEditRun } from '../store/editor/editRuns.ts';
import { useHistory } from '../store/exports/useHistory.ts';
import { renderTakesOrphan, useRender } from '../store/exports/useRender.ts';
import { settleEditExport } from '../store/runs/paidTranscripts.ts';
import { MODES } from './modes/modes.ts';

/** Which store hears of which run, in the order in which they are asked. */
export const RUN_ROUTES: RunRoutes = {
  owners: Object.values(MODES).flatMap(({ runs }) => runs ?? []),
  record: useHistory.getState().record,
  ended(event) {
    settleEditRun(event);
    settleEditExport(event);
  },
  orphans: { takes: renderTakesOrphan, onEvent: useRender.getState().onEvent },
};
