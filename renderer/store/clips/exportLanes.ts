import { lumvex } from '../../../bridge/client.ts';
import { clamp } from '../../../shared/general/clamp.ts';

let lanes: number | null = null;

/** How many clips export side by side: what the host said, else a guess from the processors. */
export const exportLanes = (): number =>
  lanes ?? clamp(Math.floor((navigator.hardwareConcurrency || 4) / 4), 2, 4);

function setExportLanes(count: number): void {
  if (Number.isFinite(count) && count >= 1) lanes = Math.floor(count);
}

export const askExportLanes = (): Promise<void> =>
  lumvex()
    .deviceBudget()
    .then(
      ({ exportConcurrency }) => setExportLanes(exportConcurrency),
      () => {},
    );
