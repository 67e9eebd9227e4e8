import { useShallow } from 'zustand/react/shallow';
import { tokensHandedBack } from '../../lib/runs/handBackNotices.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { isBusy } from '../../store/multicam/multicamState.ts';
import { reportMulticamFailure, useMulticam } from '../../store/multicam/useMulticam.ts';
import { Button } from '../controls/Button.tsx';
import { FailureLine } from '../status/FailureLine.tsx';
import styles from './MulticamAlert.module.css';

/** These need a look at the price, or another destination: trying the same again wouldn't help. */
const WITHOUT_RETRY = ['recut', 'quote', 'export'];

/** The failure of the last run, or a note on its price. */
export function MulticamAlert() {
  const { error, notice, failedStage, refunded, isWorking } = useMulticam(
    useShallow((state) => ({
      error: state.error,
      notice: state.notice,
      failedStage: state.failedStage,
      refunded: state.status === 'error' ? state.refunded : null,
      isWorking: state.launching || isBusy(state),
    })),
  );
  const isElsewhere = useEditor(({ mode }) => mode !== 'multicam');
  if (!error && !notice) return null;
  const { dismissAlert, retryRender, runAnalyze } = useMulticam.getState();
  const wasRender = failedStage === 'render';

  function retry(): void {
    dismissAlert();
    // This button names no price, so it never starts anything that has one.
    (wasRender ? retryRender() : runAnalyze({ freeOnly: true })).catch(reportMulticamFailure);
  }

  return (
    <div className={styles.alert}>
      {/* Over another mode, it would else read as a failure of what is on screen there. */}
      {isElsewhere && <b>Multi-cam</b>}
      {error ? (
        <FailureLine
          error={error}
          advice={tokensHandedBack(refunded)}
          retryLabel={wasRender ? 'Make the episode again' : 'Analyse again'}
          {...(!isWorking && !WITHOUT_RETRY.includes(failedStage ?? '') && { onRetry: retry })}
        />
      ) : (
        <p role="status" title="LMX-MC-6105">
          {notice}
        </p>
      )}
      <Button look="link" title="Dismiss this message" onClick={dismissAlert}>
        Dismiss
      </Button>
    </div>
  );
}
