import { canCorrectClip } from '../../lib/captions/captionWords.ts';
import { useSourceCorrections, withRecordingFixes } from '../captions/useSourceCorrections.ts';
import { useEditor } from './useEditor.ts';

/** A recording that leaves Clips leaves its word fixes with the clips that were sent from it, and in their undo steps. */
export function keepRecordingFixes(): void {
  useSourceCorrections.subscribe(({ source }, { source: left }) => {
    const { queue, history } = useEditor.getState();
    if (!left || source?.path === left.path || !queue.some((clip) => canCorrectClip(clip, left.path))) return;
    const fixedStep = (step: (typeof history.past)[number]) => {
      const clip = queue.find(({ id }) => id === step.snap.clipId);
      return clip
        ? { ...step, snap: { ...step.snap, wordEdits: fixedEdits({ ...clip, ...step.snap }) } }
        : step;
    };
    const fixedEdits = (clip: (typeof queue)[number]) => withRecordingFixes(clip, left).wordEdits;
    useEditor.setState({
      queue: queue.map((clip) => withRecordingFixes(clip, left)),
      history: { past: history.past.map(fixedStep), future: history.future.map(fixedStep) },
    });
  });
}
