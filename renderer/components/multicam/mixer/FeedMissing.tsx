import { useEffect } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { previewRebuild } from '../../../lib/multicam/runs/analysisAction.ts';
import { useAuth } from '../../../store/account/useAuth.ts';
import { pressAnalyse } from '../../../store/multicam/multicamAction.ts';
import { isOccupied } from '../../../store/multicam/multicamState.ts';
import { useMulticam } from '../../../store/multicam/useMulticam.ts';
import { Button } from '../../controls/Button.tsx';
import styles from './Mixer.module.css';

function RebuildLink() {
  const balance = useAuth((state) => state.balance);
  const action = useMulticam(useShallow((state) => previewRebuild(state, balance)));
  const quoteVersion = useMulticam((state) => state.quoteVersion);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new version means that the shown price is wrong.
  useEffect(() => void useMulticam.getState().refreshOffer(), [quoteVersion]);
  return (
    <Button
      look="link"
      title={action.hint ?? action.label}
      aria-disabled={!action.enabled || undefined}
      onClick={() => pressAnalyse(action)}
    >
      {action.cost ? `${action.label} · ${action.cost} tokens` : action.label}
    </Button>
  );
}

/** Stands in for a camera that can't be played. A preview that the engine made already wouldn't come out better. */
export function FeedMissing({ canRebuild }: { canRebuild: boolean }) {
  const isIdle = useMulticam((state) => !isOccupied(state) && !state.quietRun && !state.recording);
  return (
    <div className={styles.missing}>
      No preview
      {canRebuild && isIdle && <RebuildLink />}
    </div>
  );
}
