/*
 * Starts an auto-edit of the clip selected in the Edit queue and tells whether one is running for
 * it. The clip, its preview and the run state come from separate stores and together decide what
 * blocks the button.
 */
import { editAutoEditBlocker, runEditAutoEdit } from '../../store/editor/autoEdit.ts';
import { selectedClip } from '../../store/editor/queue.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { usePreview } from '../../store/previews/usePreview.ts';
import { AUTO_EDITING, useAutoEditRuns } from '../../store/words/useAutoEditRuns.ts';
import { Button } from '../controls/Button.tsx';
import { IconWand } from '../controls/Icons.tsx';

export function AutoEditButton() {
  const clip = useEditor(selectedClip);
  const id = clip?.id ?? '';
  const preview = usePreview(({ byClip }) => byClip[id]);
  // Runs are looked up by clip id, so a run on another clip leaves this label alone.
  const isRunning = useAutoEditRuns(({ running }) => id in running);
  // Both the tooltip and the lock: null means that a press may start the run, a text says why not.
  const blocker = editAutoEditBlocker(clip, preview, isRunning);
  return (
    <Button
      look="link"
      title={blocker ?? 'Cut stutters and pauses, add zooms, switch captions and title on'}
      aria-disabled={blocker !== null || undefined}
      onClick={() => blocker === null && void runEditAutoEdit(id)}
    >
      <IconWand size={13} />
      {isRunning ? AUTO_EDITING : 'Auto-edit'}
    </Button>
  );
}
