/*
 * Turns the run state of the multicam store into a checklist with progress, remaining time and a
 * cancel button. The same component serves the analysis and the render, and it also stands for a
 * run that has ended.
 */
import { useShallow } from 'zustand/react/shallow';
import { failedRowKey, stageRows } from '../../lib/runs/stageRows.ts';
import { MULTICAM_ANALYZE_STAGES, MULTICAM_RENDER_STAGES } from '../../lib/runs/stages.ts';
import { isBusy } from '../../store/multicam/multicamState.ts';
import { useMulticam } from '../../store/multicam/useMulticam.ts';
import { Button } from '../controls/Button.tsx';
import { StageChecklist } from '../status/StageChecklist.tsx';
import { useStageClock } from '../status/useStageClock.ts';
import styles from './MulticamView.module.css';

/** The checklist of the analysis or the render that runs, or that has failed. */
export function MulticamProgress({ cameraCount }: { cameraCount: number }) {
  // Picked as a tuple and compared entry by entry, so other changes in the store don't draw the
  // list again.
  const [status, pct, log, startedAt, failedStage] = useMulticam(
    useShallow(
      (state) => [state.status, state.pct, state.stageLog, state.runStartedAt, state.runFailedStage] as const,
    ),
  );
  const busy = isBusy({ status });
  // The clock gets the progress and the start time through a function, and busy tells it whether a
  // run is on.
  const { now, eta } = useStageClock(busy, () => ({ pct, startedAt }));
  // During a run the status decides. After it the traces decide: with no failed stage but a
  // "render" entry in the log, the render's list is shown.
  const isRender = busy
    ? status === 'rendering'
    : failedStage === 'render' || log.some(({ key }) => key === 'render');
  const stages = isRender ? MULTICAM_RENDER_STAGES : MULTICAM_ANALYZE_STAGES;
  return (
    <StageChecklist
      className={styles.progress}
      title={
        isRender ? 'Making the episode' : `Analysing ${cameraCount} camera${cameraCount === 1 ? '' : 's'}`
      }
      rows={stageRows(stages, log, now, failedRowKey(stages, log, failedStage), pct >= 1)}
      pct={pct}
      eta={eta}
      footer={
        busy && (
          <Button
            title="Stop this run. Any tokens it reserved are handed straight back"
            onClick={useMulticam.getState().cancelRun}
          >
            Cancel
          </Button>
        )
      }
    />
  );
}
