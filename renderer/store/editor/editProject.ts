import { OpenRefused, type ProjectAdapter } from '../../lib/projects/projectAdapter.ts';
import { exportIsRunning } from '../../lib/projects/projectTexts.ts';
import { useSourceCorrections, withRecordingFixes } from '../captions/useSourceCorrections.ts';
import { isExporting, useRender } from '../exports/useRender.ts';
import { usePreview } from '../previews/usePreview.ts';
import { listSteps } from '../queue/listSteps.ts';
import { buildQueueSection, previewSlices, readQueueSection } from '../queue/queueSection.ts';
import type { NewClip } from './queue.ts';
import { useEditor } from './useEditor.ts';

const editor = useEditor.getState;

/** The next start opens the project without the recording that its clips were sent from. */
const fixedQueue = () => editor().queue.map((clip) => withRecordingFixes(clip));

function refusal(command: 'open' | 'new'): string | null {
  const { status, flow } = useRender.getState();
  return status === 'running' && flow.mode === 'edit' ? exportIsRunning('An Edit export', command) : null;
}

export const editProject: ProjectAdapter = {
  stores: [usePreview, useSourceCorrections],
  hasWork: () => editor().queue.length > 0,
  slices: () => [editor().queue, useSourceCorrections.getState().source?.overrides],
  arrivals: () => previewSlices(editor().queue),
  build: (media) =>
    buildQueueSection(fixedQueue(), media, ({ id, status, path, pieces, ...fields }) => fields),
  apply(section, opened) {
    const { clips, previews } = readQueueSection<NewClip>(section, opened);
    const running = refusal('open');
    if (running) throw new OpenRefused(running);
    editor().clearQueue();
    const [first] = editor().restoreQueue(clips, previews);
    // Saved before anything was heard: the stage would be empty beside a list of videos.
    if (first && !editor().selectedClipId) editor().selectClip(first);
  },
  reset: () => editor().clearQueue(),
  running: () => (isExporting('edit') ? 'the Edit export' : null),
  refusal,
  chargedAgain: () => ' export.',
  // Its last video was removed, and an undo brings it back.
  isReopening: () => editor().queue.length === 0 && listSteps.edit.hasSteps(),
};
