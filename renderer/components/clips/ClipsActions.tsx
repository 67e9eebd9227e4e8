import { useEffect } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { regionSpanSec, withStatus } from '../../lib/clips/highlights.ts';
import { fmtDuration } from '../../lib/format/fmtDuration.ts';
import { tightenOverride } from '../../lib/jobs/tightenOverride.ts';
import { countStatus } from '../../lib/runs/batch.ts';
import { primaryAction } from '../../lib/runs/primaryAction.ts';
import { batchCost } from '../../lib/runs/quotes.ts';
import { askRightPanel } from '../../lib/shell/panelAsks.ts';
import { useAuth } from '../../store/account/useAuth.ts';
import { searchJob } from '../../store/clips/analysis.ts';
import type { ClipsFields } from '../../store/clips/clipsState.ts';
import { useClips } from '../../store/clips/useClips.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { AUTO_EDITING, useAutoEditRuns } from '../../store/words/useAutoEditRuns.ts';
import { ActionBar } from '../actions/ActionBar.tsx';
import { useExportOffer } from '../actions/useExportOffer.ts';
import { usePrice } from '../actions/usePrice.ts';
import { Button } from '../controls/Button.tsx';
import { QualityRows } from '../exports/QualityRows.tsx';
import { TightenControl } from '../exports/TightenControl.tsx';

const QUOTE_AFTER_MS = 300;
const EXPLAIN_EXPORT = 'Makes a finished video of each approved clip and saves them to your output folder.';
const EXPLAIN_SEARCH =
  'Listens to the whole recording and picks out the moments worth clipping. Usually a few minutes; clips appear as they are found.';

function workingLabel({ exporting, exports, analysis }: ClipsFields): string | null {
  if (exporting) return `Exporting ${countStatus(exports, 'done')}/${exports.length}`;
  return analysis.status === 'running' ? `Finding clips… ${Math.round(analysis.pct * 100)}%` : null;
}

const searchLabel = ({ highlights, region }: ClipsFields): string =>
  highlights.length > 0 ? 'Look again' : region ? 'Find clips in selection' : 'Find clips';

const estimateLine = ({ sourcePath, region, durationSec }: ClipsFields): string | null =>
  sourcePath && `${fmtDuration(regionSpanSec(region, durationSec))}${region ? ' selected' : ''}`;

const useApproved = () => useClips(useShallow(({ highlights }) => withStatus(highlights, 'approved')));

function startExport(): void {
  // The rows that tell how far it is stand in the right column.
  useEditor.getState().selectStage(null);
  askRightPanel('clips');
  void useClips.getState().exportApproved();
}

/** Prices and starts the search, and once a clip is approved, the export. */
export function ClipsActions() {
  const recording = useClips(({ sourcePath }) => sourcePath);
  const approved = useApproved();
  const quotes = useClips((state) => state.quotes);
  const exporting = useClips((state) => state.exporting);
  const isAutoEditing = useAutoEditRuns(({ running }) => approved.some(({ id }) => id in running));
  const search = useClips(useShallow(searchJob));
  const price = usePrice(recording === null ? null : search, recording);
  const label = useClips(searchLabel);
  const isExportPhase = approved.length > 0;

  // biome-ignore lint/correctness/useExhaustiveDependencies: the store prices these
  useEffect(() => {
    const timer = setTimeout(useClips.getState().refreshQuotes, QUOTE_AFTER_MS);
    return () => clearTimeout(timer);
  }, [approved, search.reuseTranscript]);

  const action = primaryAction({
    working: useClips(workingLabel),
    blocked: recording === null ? 'Drop a recording' : isAutoEditing ? AUTO_EDITING : null,
    costFailed: price.failed,
    offer: isExportPhase
      ? { label: `Export ${approved.length}`, cost: batchCost(approved, quotes) }
      : { label, cost: price.cost || null },
    balance: useAuth((state) => state.balance),
    explain: isAutoEditing ? null : isExportPhase ? EXPLAIN_EXPORT : EXPLAIN_SEARCH,
  });
  const press = useExportOffer('clips', action, { onGo: startExport, onRetry: price.retry });
  const startsSearch = !isExportPhase && action.kind === 'go';

  return (
    <ActionBar
      estimate={useClips(estimateLine)}
      action={action}
      onPress={startsSearch ? () => void useClips.getState().analyze() : press}
    >
      {exporting && (
        <Button
          look="link"
          title="Stop exporting. Clips already finished are kept, and anything reserved is handed back"
          onClick={useClips.getState().cancelExports}
        >
          Cancel
        </Button>
      )}
    </ActionBar>
  );
}

export const ClipsExportRows = () => (
  <>
    <QualityRows />
    <TightenControl override={tightenOverride('clips', { approved: useApproved() })} />
  </>
);
