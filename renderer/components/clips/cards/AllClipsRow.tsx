import { approvable, liveHighlightsOf, STRONG_SCORE } from '../../../lib/clips/highlights.ts';
import { plural } from '../../../lib/format/plural.ts';
import { autoEditAllLabel, runClipsAutoEdit } from '../../../store/clips/autoEdit.ts';
import { useClips } from '../../../store/clips/useClips.ts';
import { showStepToast } from '../../../store/shell/showStepToast.ts';
import { AUTO_EDITING, useAutoEditRuns } from '../../../store/words/useAutoEditRuns.ts';
import { Button } from '../../controls/Button.tsx';
import { IconWand } from '../../controls/Icons.tsx';
import styles from './ClipCards.module.css';
import { useAutoEditBlocker } from './useAutoEditBlocker.ts';

function approveAll(minScore?: number): void {
  const count = useClips.getState().approveAll(minScore);
  if (count > 0) showStepToast(`Approved ${plural(count, 'clip', 'clips')}`, { mode: 'clips' });
}

/** What can be done to all clips at once. */
export function AllClipsRow() {
  const highlights = useClips((state) => state.highlights);
  const batch = useAutoEditRuns((state) => state.batch);
  const ids = liveHighlightsOf(highlights).map(({ id }) => id);
  const blocker = useAutoEditBlocker(ids);
  const toReview = approvable(highlights).length;
  const strong = approvable(highlights, STRONG_SCORE).length;
  if (ids.length < 2) return null;
  const idleLabel = blocker === AUTO_EDITING ? AUTO_EDITING : `Auto-edit all ${ids.length}`;
  return (
    <div className={styles.bulk}>
      {toReview > 1 && (
        <Button title={`Approve all ${toReview} clips still to review`} onClick={() => approveAll()}>
          Approve all {toReview}
        </Button>
      )}
      <Button
        look="link"
        title={blocker ?? `Cut stutters and pauses and add zooms on all ${ids.length} clips`}
        aria-disabled={blocker !== null || undefined}
        onClick={() => blocker ?? void runClipsAutoEdit(ids)}
      >
        <IconWand size={12} /> {batch ? autoEditAllLabel(batch) : idleLabel}
      </Button>
      {strong > 0 && strong < toReview && (
        <Button
          look="link"
          title="Approve only the clips the analysis was most confident about"
          onClick={() => approveAll(STRONG_SCORE)}
        >
          Approve {strong} strongest
        </Button>
      )}
    </div>
  );
}
