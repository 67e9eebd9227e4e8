/*
 * Drives the street cut's action bar, whose one button serves two steps. The statuses of the
 * sources, the length of the cut and the busy flags go through streetBar; its label and job, with
 * the price and balance, then settle the action shown. While `isHeard` is false a press
 * transcribes all sources, and after that it goes through the export offer.
 */
import { useShallow } from 'zustand/react/shallow';
import { fmtDuration } from '../../lib/format/fmtDuration.ts';
import { STREET_MAX_RESOLUTION } from '../../lib/jobs/exportOptions.ts';
import { primaryAction } from '../../lib/runs/primaryAction.ts';
import { assembledDuration } from '../../lib/street/cut/assemble.ts';
import { streetBar } from '../../lib/street/exportRules.ts';
import { useAuth } from '../../store/account/useAuth.ts';
import { useRender } from '../../store/exports/useRender.ts';
import { piecesOf } from '../../store/street/streetState.ts';
import { useStreet } from '../../store/street/useStreet.ts';
import { ActionBar } from '../actions/ActionBar.tsx';
import { useExportOffer } from '../actions/useExportOffer.ts';
import { usePrice } from '../actions/usePrice.ts';
import { QualityRows } from '../exports/QualityRows.tsx';

export function StreetActions() {
  // The mapped array is new on each call, so useShallow compares its items; without it every store
  // change would count as a new value.
  const statuses = useStreet(useShallow(({ sources }) => sources.map(({ status }) => status)));
  const cutSec = useStreet((state) => assembledDuration(piecesOf(state)));
  const isLaunching = useStreet((state) => state.rendering);
  const isCardRunning = useRender((state) => state.status === 'running');
  const balance = useAuth((state) => state.balance);

  const { label, isHeard, working, blocked, job } = streetBar(statuses, cutSec, isLaunching || isCardRunning);
  const price = usePrice(job);
  // While `isHeard` is false the offer costs 0, whatever usePrice returned.
  const action = primaryAction({
    working,
    blocked,
    costFailed: price.failed,
    offer: { label, cost: isHeard ? price.cost : 0 },
    balance,
    explain: label,
  });
  const pressExport = useExportOffer('street', action, {
    onGo: () => void (isHeard && useStreet.getState().exportVideo()),
    onRetry: price.retry,
  });

  return (
    <ActionBar
      estimate={statuses.length > 0 ? fmtDuration(cutSec) : null}
      action={action}
      onPress={isHeard ? pressExport : () => void useStreet.getState().transcribeAll()}
    />
  );
}

export const StreetExportRows = () => <QualityRows max={STREET_MAX_RESOLUTION} />;
