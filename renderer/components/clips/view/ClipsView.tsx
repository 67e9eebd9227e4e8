import { type DragEvent, useState } from 'react';
import { lumvex } from '../../../../bridge/client.ts';
import { NOTHING_LEFT } from '../../../../shared/clips/nothingLeft.ts';
import { pathsFromDrop } from '../../../lib/files/dropPaths.ts';
import { tokensHandedBack, withRefund } from '../../../lib/runs/handBackNotices.ts';
import { readFailure } from '../../../lib/runs/readFailure.ts';
import { replaceRecording } from '../../../store/clips/replaceRecording.ts';
import { useClips } from '../../../store/clips/useClips.ts';
import { showToast } from '../../../store/shell/toast.ts';
import { Button } from '../../controls/Button.tsx';
import { DropTile } from '../../files/DropTile.tsx';
import { EmptyScreen } from '../../files/EmptyScreen.tsx';
import { FailureLine } from '../../status/FailureLine.tsx';
import { ClipsPreview } from './ClipsPreview.tsx';
import { ClipsProgress } from './ClipsProgress.tsx';
import styles from './ClipsView.module.css';
import { SourceBar } from './SourceBar.tsx';
import { SourceMonitor } from './SourceMonitor.tsx';

const openFirst = async ([path, ...others]: readonly string[]): Promise<void> => {
  if (path === undefined) return;
  await replaceRecording(path);
  const { sourcePath, sourceName } = useClips.getState();
  if (others.length > 0 && sourcePath === path)
    showToast(`Clips takes one recording at a time, so only “${sourceName}” was opened.`, { ms: 6000 });
};

function SearchFailure() {
  const { status, error, failedStage, refunded } = useClips((state) => state.analysis);
  if (failedStage === NOTHING_LEFT)
    return (
      <div className={styles.nothingLeft}>
        <p role="status">{withRefund(readFailure(error).sentence, refunded)}</p>
        <Button look="link" title="Dismiss this message" onClick={useClips.getState().cancelAnalyze}>
          Dismiss
        </Button>
      </div>
    );
  return (
    <FailureLine
      error={status === 'failed' ? error : null}
      advice={tokensHandedBack(refunded)}
      retryLabel="Find clips again"
      onRetry={() => void useClips.getState().analyze()}
    />
  );
}

function Recording() {
  const [isDropTarget, setDropTarget] = useState(false);
  const isFirstSearch = useClips(
    ({ analysis, highlights }) => analysis.status === 'running' && highlights.length === 0,
  );
  const dropHandlers = {
    onDragOver(event: DragEvent) {
      if (!event.dataTransfer.types.includes('Files')) return;
      event.preventDefault();
      setDropTarget(true);
    },
    onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
      if (!currentTarget.contains(relatedTarget as Node | null)) setDropTarget(false);
    },
    onDrop(event: DragEvent) {
      event.preventDefault();
      setDropTarget(false);
      void openFirst(pathsFromDrop(event.dataTransfer.files, lumvex().pathForFile));
    },
  };
  return (
    <div className={styles.view} data-over={isDropTarget || undefined} {...dropHandlers}>
      {isFirstSearch ? (
        <ClipsProgress />
      ) : (
        <>
          <SourceBar isDropTarget={isDropTarget} />
          <ClipsProgress compact />
          <SearchFailure />
          <div className={styles.players}>
            <SourceMonitor />
            <ClipsPreview />
          </div>
        </>
      )}
    </div>
  );
}

/** The centre of Clips: the drop tile, the first search, or the recording beside its vertical preview. */
export function ClipsView() {
  const hash = useClips((state) => state.hash);
  const sourceError = useClips((state) => state.sourceError);
  if (!hash)
    return (
      <EmptyScreen error={sourceError}>
        <DropTile
          label="Drop a recording"
          note="One long recording in, the best short clips out"
          onPaths={openFirst}
        />
      </EmptyScreen>
    );
  return <Recording key={hash} />;
}
