import { type KeyboardEvent, useEffect, useRef } from 'react';
import { lumvex } from '../../../bridge/client.ts';
import { exportShare } from '../../../shared/job/exportShare.ts';
import { basename } from '../../lib/format/basename.ts';
import { isTypingTarget } from '../../lib/keys/ignoredKeys.ts';
import { matchShortcut } from '../../lib/keys/matchShortcut.ts';
import { EXTRA_WINDOW_KEYS } from '../../lib/menu/menuKeys.ts';
import { tokensHandedBack } from '../../lib/runs/handBackNotices.ts';
import { failedRowKey, stageRows } from '../../lib/runs/stageRows.ts';
import { EXPORT_STAGES } from '../../lib/runs/stages.ts';
import { drawsWithGpu } from '../../lib/stage/drawsWithGpu.ts';
import { useRender } from '../../store/exports/useRender.ts';
import { Button } from '../controls/Button.tsx';
import { FailureLine } from '../status/FailureLine.tsx';
import { StageChecklist } from '../status/StageChecklist.tsx';
import { useStageClock } from '../status/useStageClock.ts';
import styles from './RenderProgress.module.css';

const TITLES = { idle: '', running: 'Exporting', done: 'Done', error: 'Export failed' };

/** The pointer can't reach the editor behind the card, so no key may change it unseen. */
function holdEditorKeys(event: KeyboardEvent): void {
  if (matchShortcut(event) || EXTRA_WINDOW_KEYS.includes(event.key)) event.stopPropagation();
}

function Card() {
  const { status, pct, stageLog, failedStage, error, outputs, refunded, startedAt, cancel, dismiss } =
    useRender();
  const isRunning = status === 'running';
  const share = exportShare(pct);
  const { now, eta } = useStageClock(isRunning, () => ({ pct: share, startedAt }));
  const failedKey = failedRowKey(EXPORT_STAGES, stageLog, failedStage);
  const [video] = outputs;

  // Else Tab would lead through the whole dimmed editor first. But a card that comes back must not take away a text
  // that is being typed: the rest of it would work as shortcuts.
  const layer = useRef<HTMLElement>(null);
  useEffect(() => {
    if (!isTypingTarget(document.activeElement)) layer.current?.focus();
  }, []);

  const foot = (
    <>
      <FailureLine error={error} advice={tokensHandedBack(refunded)} />
      <div className={styles.foot}>
        {status === 'done' &&
          (video ? (
            <>
              <Button look="main" onClick={() => void lumvex().showItemInFolder(video)}>
                Show in folder
              </Button>
              {/* The card may come back over the next video, or over another project. */}
              <span title={video}>{basename(video)}</span>
            </>
          ) : (
            <span>Saved to your output folder.</span>
          ))}
        <i />
        {isRunning && (
          <Button title="Stop this export. Any tokens it reserved are handed straight back" onClick={cancel}>
            Cancel
          </Button>
        )}
        <Button onClick={dismiss}>{isRunning ? 'Run in background' : 'Close'}</Button>
      </div>
    </>
  );

  return (
    <aside
      ref={layer}
      tabIndex={-1}
      className={styles.layer}
      data-blurred={drawsWithGpu()}
      aria-label="Export progress"
      onKeyDown={holdEditorKeys}
    >
      <div className={styles.card}>
        <StageChecklist
          title={TITLES[status]}
          rows={stageRows(EXPORT_STAGES, stageLog, now, failedKey, status === 'done')}
          pct={share}
          eta={eta}
          hint="Your video never leaves this machine — only the audio is sent for captions."
          footer={foot}
        />
      </div>
    </aside>
  );
}

/** Follows the single export, over the dimmed editor. */
export function RenderProgress() {
  const isShown = useRender((state) => state.status !== 'idle');
  const startedAt = useRender((state) => state.startedAt);
  return isShown ? <Card key={startedAt} /> : null;
}
