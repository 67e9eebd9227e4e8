import { patched } from '../../../shared/general/patched.ts';
import { restoredPieceFields } from '../../lib/pieces/clipPieces.ts';
import { changeClip } from '../../lib/queue/clipEdit.ts';
import type { QueueClip } from '../../lib/queue/queueClip.ts';
import { emptyHistory } from '../../lib/undo/history.ts';
import { noteChange } from '../../lib/undo/undoRouter.ts';
import { noteHeardFile } from '../previews/heardFiles.ts';
import { type KnownPreview, usePreview } from '../previews/usePreview.ts';
import { forgetClipCaches } from '../queue/clipCaches.ts';
import { AT_START, type ClipListOperations, clipListOperations } from '../queue/clipList.ts';
import { listSteps } from '../queue/listSteps.ts';
import type { EditorFields, GetEditor, SetEditor } from './editorState.ts';

/** A clip as it comes into the queue, which names it. */
export type NewClip = Omit<QueueClip, 'id' | 'status'>;

export interface QueueOperations extends ClipListOperations<QueueClip> {
  /** Selects the clip when none is selected. Answers its id. */
  addClip(clip: NewClip): string;
  /** Adds the clips of a project file; `previews` is as long as `clips`. */
  restoreQueue(clips: readonly NewClip[], previews: readonly (KnownPreview | null | undefined)[]): string[];
  clearQueue(): void;
  /** Whether the clip is as a finished export made it. */
  markRendered(id: string, isRendered?: boolean): void;
}

/** Counted up for as long as the page lives: a removed clip's id is never given to another. */
let clipIdSeq = 0;

const named = (clip: NewClip): QueueClip => ({
  ...clip,
  id: `clip-${++clipIdSeq}-${clip.name}`,
  status: 'draft',
});

export const selectedClip = ({
  queue,
  selectedClipId,
}: Pick<EditorFields, 'queue' | 'selectedClipId'>): QueueClip | null =>
  queue.find(({ id }) => id === selectedClipId) ?? null;

export const queueOperations = (set: SetEditor, get: GetEditor): QueueOperations => ({
  ...clipListOperations({
    clips: () => get().queue,
    selection: get,
    write: (selection, queue = get().queue) => set({ ...selection, queue }),
  }),

  addClip(clip) {
    const added = named(clip);
    noteHeardFile(added.id, clip.path);
    set(({ queue, selectedClipId }) => ({
      queue: [...queue, added],
      selectedClipId: selectedClipId ?? added.id,
    }));
    return added.id;
  },

  restoreQueue(clips, previews) {
    const added = clips.map((clip) => named({ ...clip, ...restoredPieceFields(clip) }));
    const previewed = added.flatMap(({ id }, i) => (previews[i] ? [[id, previews[i]] as const] : []));
    usePreview.getState().restoreAll(new Map(previewed));
    for (const { id, path } of added.filter((_, i) => previews[i])) noteHeardFile(id, path);
    set(({ queue, selectedClipId }) => ({
      queue: [...queue, ...added],
      selectedClipId: selectedClipId ?? previewed[0]?.[0] ?? null,
      selectedPieceId: null,
    }));
    return added.map(({ id }) => id);
  },

  clearQueue() {
    forgetClipCaches(get().queue.map(({ id }) => id));
    // First: a queue whose last video can come back keeps its project.
    listSteps.edit.clear();
    set({ queue: [], selectedClipId: null, ...AT_START, history: emptyHistory() });
    noteChange();
  },

  markRendered: (id, isRendered = true) =>
    set(({ queue }) => ({
      queue: changeClip(queue, id, (clip) => patched(clip, { status: isRendered ? 'rendered' : 'draft' })),
    })),
});
