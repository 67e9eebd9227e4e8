import { type PiecedClip, restoredPieceFields } from '../../lib/pieces/clipPieces.ts';
import { changeClip } from '../../lib/queue/clipEdit.ts';
import type { QueueClip } from '../../lib/queue/queueClip.ts';
import { forgetClipCaches, forgetClipCachesSoon, keepClipCaches } from './clipCaches.ts';

/** What Edit's queue and Folder's list hold of their selection. */
export interface ClipSelection {
  selectedClipId: string | null;
  /** Counts up with each selection, also of the same clip: what failed for it is then tried again. */
  selections: number;
  selectedPieceId: string | null;
  /** Master seconds of the selected clip. */
  playhead: number;
  playing: boolean;
}

export interface ClipListOperations<C> {
  /** When it was selected, its neighbour is selected in its place. */
  removeClip(id: string): void;
  /** Puts a removed clip back where it stood. */
  restoreClip(clip: C, at: number): void;
  /** Another video has taken the place of the clip's: what was heard and seen of the old one goes. */
  renewClip(id: string, sourceSec: number, sourceDims?: QueueClip['sourceDims']): void;
  selectClip(id: string | null): void;
  selectPiece(id: string | null): void;
  setPlayhead(masterSec: number): void;
  setPlaying(playing: boolean): void;
}

interface ClipListHolder<C> {
  clips(): readonly C[];
  selection(): ClipSelection;
  /** One change of the store; without `clips` the list stays. */
  write(selection: Partial<ClipSelection>, clips?: readonly C[]): void;
}

export const AT_START = { selectedPieceId: null, playhead: 0, playing: false } as const;

export const clipListOperations = <C extends PiecedClip & { id: string }>({
  clips,
  selection,
  write,
}: ClipListHolder<C>): ClipListOperations<C> => ({
  removeClip(id) {
    const index = clips().findIndex((clip) => clip.id === id);
    if (index < 0) return;
    forgetClipCachesSoon(id);
    const rest = clips().toSpliced(index, 1);
    const neighbour = (rest[index] ?? rest[index - 1])?.id ?? null;
    write(selection().selectedClipId === id ? { selectedClipId: neighbour, ...AT_START } : {}, rest);
  },

  restoreClip(clip, at) {
    keepClipCaches(clip.id);
    if (clips().some(({ id }) => id === clip.id)) return;
    write(
      { selectedClipId: selection().selectedClipId ?? clip.id },
      clips().toSpliced(Math.max(0, at), 0, clip),
    );
  },

  renewClip(id, sourceSec, sourceDims) {
    forgetClipCaches([id]);
    const renewed = (clip: C): C => {
      const resized = {
        ...clip,
        // Framing from Clips is never made anew: it would go on showing where people were in the old video.
        ...{ reframeTimeline: undefined, sourceDims },
        ...(clip.keepAspect ? { sourceDurationSec: sourceSec } : { durationSec: sourceSec }),
      };
      return { ...resized, ...restoredPieceFields(resized) };
    };
    const { selectedClipId, selections } = selection();
    // As a selection does, so that the clip on stage is heard and shown anew.
    const anew = selectedClipId === id ? { selections: selections + 1, ...AT_START } : {};
    write(anew, changeClip(clips(), id, renewed));
  },

  selectClip: (id) => write({ selectedClipId: id, selections: selection().selections + 1, ...AT_START }),
  selectPiece: (selectedPieceId) => write({ selectedPieceId }),
  setPlayhead: (playhead) => write({ playhead }),
  setPlaying: (playing) => write({ playing }),
});
