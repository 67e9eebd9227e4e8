import { patched } from '../../../shared/general/patched.ts';
import type { QueueClip } from './queueClip.ts';

/** What editing changes of a clip from the Edit or the Folder queue. */
type Edited = Pick<
  QueueClip,
  'trim' | 'pieces' | 'wordEdits' | 'zooms' | 'autoEdited' | 'autoZoomsRemoved' | 'autoTrim'
>;
export type EditableClip = Edited & { id: string };

/** A snapshot of a clip's edits for undo. */
export interface ClipEditSnapshot extends Edited {
  clipId: string;
  /** The clip was not in its queue when the snapshot was taken. */
  isGone?: true;
}

const ALWAYS = ['trim', 'pieces', 'wordEdits'] as const;
const OPTIONAL = ['zooms', 'autoEdited', 'autoZoomsRemoved', 'autoTrim'] as const;

/** Changes one clip; the same list when that clip stays the same or isn't there. */
export function changeClip<C extends { id: string }>(
  queue: readonly C[],
  id: string,
  change: (clip: C) => C,
): readonly C[] {
  const index = queue.findIndex((clip) => clip.id === id);
  const clip = queue[index];
  const next = clip && change(clip);
  return !next || next === clip ? queue : queue.with(index, next);
}

export function clipEditSnapshot(queue: readonly EditableClip[], clipId: string): ClipEditSnapshot {
  const clip = queue.find(({ id }) => id === clipId);
  if (!clip) return { clipId, isGone: true };
  const keys = [...ALWAYS, ...OPTIONAL.filter((key) => key in clip)];
  return { clipId, ...Object.fromEntries(keys.map((key) => [key, clip[key]])) };
}

/** Restores a clip's edits. A snapshot of a missing clip changes nothing. */
export function applyClipEdit<C extends EditableClip>(
  queue: readonly C[],
  snapshot: ClipEditSnapshot,
): readonly C[] {
  if (snapshot.isGone) return queue;
  return changeClip(queue, snapshot.clipId, (clip) => {
    const keys = [...ALWAYS, ...OPTIONAL.filter((key) => key in snapshot || key in clip)];
    return patched<C>(clip, Object.fromEntries(keys.map((key) => [key, snapshot[key]])) as Partial<C>);
  });
}
