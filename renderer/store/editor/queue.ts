import { restoredPieceFields } from '../../lib/pieces/clipPieces.ts';
import { changeClip } from '../../lib/queue/clipEdit.ts';
import type { QueueClip } from '../../lib/queue/queueClip.ts';
import { emptyHistory } from '../../lib/undo/history.ts';
import { noteChange } from '../../lib/undo/undoRouter.ts';
import { type KnownPreview, usePreview } from '../previews/usePreview.ts';
import { forgetClipCaches, forgetClipCachesSoon, keepClipCaches } from '../queue/clipCaches.ts';
import type { EditorFields, GetEditor, SetEditor } from './editorState.ts';

/** A clip as it comes into the queue, which names it. */
export type NewClip = Omit<QueueClip, 'id' | 'status'>;

export interface QueueOperations {
  /** Selects the clip when none is selected. Answers its id. */
  addClip(clip: NewClip): string;
  removeClip(id: string): void;
  /** Puts a removed clip back where it stood. */
  restoreClip(clip: QueueClip, at: number): void;
  /** Adds the clips of a project file; `previews` is as long as `clips`. */
  restoreQueue(clips: readonly NewClip[], previews: readonly (KnownPreview | null | undefined)[]): string[];
  clearQueue(): void;
  selectClip(id: string | null): void;
  selectPiece(id: string | null): void;
  /** The clip's export is finished. */
  markRendered(id: string): void;
  setPlayhead(masterSec: number): void;
  setPlaying(playing: boolean): void;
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

const AT_START = { selectedPieceId: null, playhead: 0, playing: false } as const;

export const queueOperations = (set: SetEditor, get: GetEditor): QueueOperations => ({
  addClip(clip) {
    const added = named(clip);
    set(({ queue, selectedClipId }) => ({
      queue: [...queue, added],
      selectedClipId: selectedClipId ?? added.id,
    }));
    return added.id;
  },

  removeClip(id) {
    forgetClipCachesSoon(id);
    set(({ queue, selectedClipId }) => {
      const index = queue.findIndex((clip) => clip.id === id);
      if (index < 0) return {};
      const rest = queue.toSpliced(index, 1);
      if (selectedClipId !== id) return { queue: rest };
      return { queue: rest, selectedClipId: (rest[index] ?? rest[index - 1])?.id ?? null, ...AT_START };
    });
  },

  restoreClip(clip, at) {
    keepClipCaches(clip.id);
    set(({ queue, selectedClipId }) =>
      queue.some(({ id }) => id === clip.id)
        ? {}
        : {
            queue: queue.toSpliced(Math.max(0, at), 0, clip),
            selectedClipId: selectedClipId ?? clip.id,
          },
    );
  },

  restoreQueue(clips, previews) {
    const added = clips.map((clip) => named({ ...clip, ...restoredPieceFields(clip) }));
    const previewed = added.flatMap(({ id }, i) => (previews[i] ? [[id, previews[i]] as const] : []));
    usePreview.getState().restoreAll(new Map(previewed));
    set(({ queue, selectedClipId }) => ({
      queue: [...queue, ...added],
      selectedClipId: selectedClipId ?? previewed[0]?.[0] ?? null,
      selectedPieceId: null,
    }));
    return added.map(({ id }) => id);
  },

  clearQueue() {
    forgetClipCaches(get().queue.map(({ id }) => id));
    set({ queue: [], selectedClipId: null, ...AT_START, history: emptyHistory() });
    noteChange();
  },

  selectClip: (id) =>
    set(({ selections }) => ({ selectedClipId: id, selections: selections + 1, ...AT_START })),
  selectPiece: (id) => set({ selectedPieceId: id }),
  markRendered: (id) =>
    set(({ queue }) => ({
      queue: changeClip(queue, id, (clip) =>
        clip.status === 'rendered' ? clip : { ...clip, status: 'rendered' },
      ),
    })),
  setPlayhead: (playhead) => set({ playhead }),
  setPlaying: (playing) => set({ playing }),
});
