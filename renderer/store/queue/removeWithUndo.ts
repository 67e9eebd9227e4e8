import { showToast } from '../shell/toast.ts';

interface ClipList<C> {
  removeClip(id: string): void;
  restoreClip(clip: C, at: number): void;
}

/** Takes a clip out of its list, and offers to put it back where it stood. */
export function removeWithUndo<C extends { id: string; name: string }>(
  clips: readonly C[],
  id: string,
  { removeClip, restoreClip }: ClipList<C>,
): void {
  const at = clips.findIndex((clip) => clip.id === id);
  const clip = clips[at];
  if (!clip) return;
  removeClip(id);
  showToast(`Removed ${clip.name}`, { action: { label: 'Undo', run: () => restoreClip(clip, at) } });
}
