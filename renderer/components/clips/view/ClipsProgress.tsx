import { sinceFirstWords } from '../../../lib/clips/sinceFirstWords.ts';
import { plural } from '../../../lib/format/plural.ts';
import { stageRows } from '../../../lib/runs/stageRows.ts';
import { CLIPS_STAGES } from '../../../lib/runs/stages.ts';
import { useClips } from '../../../store/clips/useClips.ts';
import { Button } from '../../controls/Button.tsx';
import { StageChecklist } from '../../status/StageChecklist.tsx';
import { useStageClock } from '../../status/useStageClock.ts';
import styles from './ClipsView.module.css';

/** The checklist of a running search. */
export function ClipsProgress({ compact = false }: { compact?: boolean }) {
  const { status, stageLog, failedStage, pct, firstWords } = useClips((state) => state.analysis);
  const found = useClips((state) => state.liveHighlights.length);
  const { now, eta } = useStageClock(status === 'running', () => sinceFirstWords(pct, firstWords));
  if (status !== 'running') return null;
  return (
    <StageChecklist
      className={compact ? styles.compact : styles.progress}
      title="Finding clips"
      rows={stageRows(CLIPS_STAGES, stageLog, now, failedStage, pct >= 1)}
      pct={pct}
      eta={eta}
      aside={!compact && found > 0 && `${plural(found, 'clip', 'clips')} found so far, listed on the left.`}
      hint={!compact && found === 0 && 'Clips appear on the left as they are found.'}
      footer={
        <Button
          title="Stop looking for clips. Any tokens this reserved are handed straight back"
          onClick={useClips.getState().cancelAnalyze}
        >
          Cancel
        </Button>
      }
    />
  );
}
