import type { Highlight } from '../../../../shared/records/clipsProject.ts';
import { canRevert } from '../../../lib/clips/highlights.ts';
import { runClipsAutoEdit } from '../../../store/clips/autoEdit.ts';
import { clipsHooks } from '../../../store/clips/clipsHooks.ts';
import { useClips } from '../../../store/clips/useClips.ts';
import { Button } from '../../controls/Button.tsx';
import { IconCheck, IconPencil, IconRestore, IconWand } from '../../controls/Icons.tsx';
import { CopyCaptionButton } from '../CopyCaptionButton.tsx';
import styles from './ClipCard.module.css';
import { useAutoEditBlocker } from './useAutoEditBlocker.ts';

const AUTO_EDIT = 'Auto-edit this clip';
const OPEN_IN_EDIT = 'Open this clip in Edit';

export function CardActions({ highlight }: { highlight: Highlight }) {
  const { id, status } = highlight;
  const { approve, restore, revertToAi } = useClips.getState();
  const blocker = useAutoEditBlocker([id]);
  const isApproved = status === 'approved';
  if (status === 'deleted')
    return (
      <div className={styles.actions}>
        <Button title="Restore this deleted clip" onClick={() => restore(id)}>
          Restore
        </Button>
      </div>
    );
  return (
    <div className={styles.actions}>
      <Button
        data-approved={isApproved || undefined}
        title={isApproved ? 'Unapprove this clip' : 'Approve this clip for export'}
        onClick={() => approve(id)}
      >
        {isApproved && <IconCheck size={12} />}
        {isApproved ? ' Approved' : 'Approve'}
      </Button>
      <Button
        look="icon"
        aria-label={AUTO_EDIT}
        title={blocker ?? AUTO_EDIT}
        aria-disabled={blocker !== null || undefined}
        onClick={() => blocker ?? void runClipsAutoEdit([id])}
      >
        <IconWand size={14} />
      </Button>
      <Button
        look="icon"
        aria-label={OPEN_IN_EDIT}
        title={OPEN_IN_EDIT}
        onClick={() => clipsHooks.openInEditor?.(id)}
      >
        <IconPencil size={14} />
      </Button>
      <CopyCaptionButton highlightId={id} />
      {canRevert(highlight) && (
        <Button
          look="icon"
          aria-label="Back to the found start and end"
          title="Put this clip's start and end back where they were found"
          onClick={() => revertToAi(id)}
        >
          <IconRestore size={14} />
        </Button>
      )}
    </div>
  );
}
