/*
 * Edits one clip of the Edit queue automatically, from its transcript. The clip and its preview
 * are read from the stores, and a blocker stops the run before any work starts. The slow part
 * fetches cues and picture dimensions; afterwards both stores are read again, and the plan is made
 * from the clip as it is by then. The result goes through `applyAutoEdit` in the editor store.
 */
import { inWindows } from '../../../shared/cuts/autoCuts.ts';
import { windowsOf } from '../../lib/autoEdit/autoEditRules.ts';
import type { AutoEditSummary } from '../../lib/autoEdit/autoEditToast.ts';
import { planClipAutoEdit } from '../../lib/autoEdit/planClipAutoEdit.ts';
import { aiWordsOf } from '../../lib/cues/aiWords.ts';
import { fetchCues } from '../../lib/cues/fetchCues.ts';
import { probeDims } from '../../lib/media/probeDims.ts';
import { clipPieces } from '../../lib/pieces/clipPieces.ts';
import type { PreviewEntry } from '../../lib/queue/previewEntry.ts';
import type { QueueClip } from '../../lib/queue/queueClip.ts';
import { coverageNote } from '../../lib/words/coverage.ts';
import { transcriptWords } from '../../lib/words/transcriptWords.ts';
import { usePreview } from '../previews/usePreview.ts';
import { showToast } from '../shell/toast.ts';
import { CLIP_CHANGED, CUES_LANGUAGE, commitAutoEdit } from '../words/commitAutoEdit.ts';
import { AUTO_EDITING, autoEditCovers, setRunning } from '../words/useAutoEditRuns.ts';
import { useEditor } from './useEditor.ts';

/** Why a clip can't be edited automatically now, or null. */
export function editAutoEditBlocker(
  clip: QueueClip | null | undefined,
  preview: PreviewEntry | null | undefined,
  running = !!clip && autoEditCovers([clip.id]),
): string | null {
  if (running) return AUTO_EDITING;
  if (!clip) return 'Select a clip first';
  if (!preview || preview.status === 'loading') return 'Waiting for the transcript';
  if (preview.status === 'error' || preview.words.length === 0) return 'No transcript to edit';
  return coverageNote(clip, { hasExistingEdits: false });
}

const read = (clipId: string) => ({
  clip: useEditor.getState().queue.find(({ id }) => id === clipId),
  preview: usePreview.getState().byClip[clipId],
});

async function run(clip: QueueClip, preview: PreviewEntry): Promise<AutoEditSummary | null> {
  const transcript = transcriptWords(preview.words);
  const windows = windowsOf(clipPieces(clip));
  // Just the words inside the clip's pieces are sent for cues; the plan below still gets the whole
  // transcript as well.
  const words = transcript.filter((word) => inWindows(windows, word));
  // The two waits run side by side, and known dimensions skip the probe. If either rejects,
  // nothing is committed.
  const [sourceDims, cues] = await Promise.all([
    clip.sourceDims ?? probeDims(clip.path),
    fetchCues(aiWordsOf(words, clip.wordEdits?.overrides ?? {}), CUES_LANGUAGE),
  ]);

  // The user may have edited, or removed the clip, meanwhile.
  const now = read(clip.id);
  // Words are compared by identity, so a reloaded transcript stops the run even when its text is
  // equal.
  if (!now.clip || now.preview?.status !== 'ready' || now.preview.words !== preview.words) {
    showToast(CLIP_CHANGED);
    return null;
  }
  const plan = planClipAutoEdit(
    { ...now.clip, sourceDims },
    transcript,
    { words, cues },
    !!preview.fillerWords,
  );
  commitAutoEdit('edit', plan.summary, () => useEditor.getState().applyAutoEdit(clip.id, plan.result));
  return plan.summary;
}

/** Cuts a clip's stutters and pauses and adds zooms, as one undo step; null when it didn't. */
export async function runEditAutoEdit(clipId: string): Promise<AutoEditSummary | null> {
  const { clip, preview } = read(clipId);
  if (!clip || !preview || editAutoEditBlocker(clip, preview)) return null;
  setRunning(clipId, true);
  try {
    // The `await` matters: with a bare `return` of the promise, `finally` would clear the running
    // mark while the work still goes on.
    return await run(clip, preview);
  } finally {
    setRunning(clipId, false);
  }
}
