import { useEditor } from '../editor/useEditor.ts';
import { usePreview } from '../previews/usePreview.ts';

/** The transcript of a recording is paid for: so is that of every clip that was sent to Edit from it. */
export function markEditClipsPaid(path: string): void {
  const { byClip, markPaid } = usePreview.getState();
  for (const clip of useEditor.getState().queue)
    if (clip.keepAspect && clip.path === path && clip.trim && byClip[clip.id]?.verbatim)
      markPaid(clip.id, clip.trim);
}
