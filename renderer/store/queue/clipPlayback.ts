import type { StoreApi } from 'zustand';
import type { Span } from '../../../shared/records/time.ts';
import { clipCuts, NO_CUTS } from '../../lib/pieces/clipCuts.ts';
import { clipSpans, type PiecedClip } from '../../lib/pieces/clipPieces.ts';
import { elementToMaster } from '../../lib/pieces/following.ts';
import { type MasterSpan, spansDuration } from '../../lib/pieces/pieces.ts';
import { isAtFileEnd } from '../../lib/player/hasRunOut.ts';
import type { Transport } from '../../lib/player/transport.ts';
import { getVideoEl, subscribeVideoEl } from '../../lib/player/videoElements.ts';
import type { QueueClip } from '../../lib/queue/queueClip.ts';
import { usePreview } from '../previews/usePreview.ts';

export type PlayedClip = PiecedClip & Pick<QueueClip, 'id' | 'wordEdits'>;

/** What a store of clips holds of its playback. */
interface PlayState {
  playhead: number;
  playing: boolean;
  setPlayhead(masterSec: number): void;
  setPlaying(playing: boolean): void;
}

export interface ClipPlayback {
  transport: Transport;
  subscribePlaying(callback: () => void): () => void;
  /** What plays of the clip on stage; the same list while nothing about it changes. */
  spans(): readonly MasterSpan[];
  /** The source time that the word edits take out of it; the same list too. */
  cuts(): readonly Span[];
  /** Master time of a reading of the mode's video element. */
  timelineTime(elementSec: number): number;
}

const NO_SPANS: readonly MasterSpan[] = Object.freeze([]);

const playsTheSame = (a: PiecedClip, b: PiecedClip): boolean =>
  a.pieces === b.pieces &&
  a.trim === b.trim &&
  a.durationSec === b.durationSec &&
  a.sourceDurationSec === b.sourceDurationSec &&
  a.keepAspect === b.keepAspect;

/** Plays one clip of a store at a time: the pieces end to end, without the cut words. */
export function clipPlayback<S extends PlayState>(
  mode: 'edit' | 'bulk',
  store: Pick<StoreApi<S>, 'getState' | 'subscribe'>,
  clipOnStage: (state: S) => PlayedClip | null,
): ClipPlayback {
  let last: { clip: PiecedClip; cuts: readonly Span[]; spans: readonly MasterSpan[] } | null = null;

  function spans(): readonly MasterSpan[] {
    const clip = clipOnStage(store.getState());
    if (!clip) return NO_SPANS;
    const preview = usePreview.getState().byClip[clip.id];
    const cuts = clipCuts(preview?.words, clip.wordEdits, preview?.fillerWords);
    // Returns the previous list when the spans are equal, so that a title or zoom change doesn't redraw them.
    if (last?.cuts !== cuts || !playsTheSame(last.clip, clip))
      last = { clip, cuts, spans: clipSpans(clip, cuts) };
    return last.spans;
  }

  const timelineTime = (elementSec: number): number =>
    elementToMaster(spans(), store.getState().playhead, elementSec);

  const follow = <K extends keyof PlayState>(key: K, callback: (value: S[K]) => void): (() => void) =>
    store.subscribe((state, before) => {
      if (state[key] !== before[key]) callback(state[key]);
    });

  return {
    spans,
    cuts: () => (spans() === NO_SPANS ? NO_CUTS : (last?.cuts ?? NO_CUTS)),
    timelineTime,
    subscribePlaying: (callback) => follow('playing', callback),
    transport: {
      currentTime: () => store.getState().playhead,
      liveTime() {
        const element = getVideoEl(mode);
        const { playing, playhead } = store.getState();
        // One that waits for a longer preview copy stands elsewhere, and a new one at its file's beginning.
        const isWaiting = playing && (!element || element.paused || isAtFileEnd(element));
        return element && !isWaiting ? timelineTime(element.currentTime) : playhead;
      },
      playing: () => store.getState().playing,
      duration: () => spansDuration(spans()),
      seek: (masterSec) => store.getState().setPlayhead(masterSec),
      play: () => store.getState().setPlaying(true),
      pause: () => store.getState().setPlaying(false),
      onTick: (callback) => follow('playhead', callback),
      onElementChange: (callback) => subscribeVideoEl(mode, () => callback(getVideoEl(mode))),
    },
  };
}
