import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { StoreApi, UseBoundStore } from 'zustand';
import type { OpenedMedia, StageMedia } from '../../lib/media/stageMedia.ts';
import { createPiecePlayer } from '../../lib/player/piecePlayer.ts';
import { setVideoEl } from '../../lib/player/videoElements.ts';
import type { ClipPlayback } from '../../store/queue/clipPlayback.ts';
import { useCutGuard } from './useCutGuard.ts';

/** How long the playhead rests before the paused picture moves to its very frame. */
const PLAYHEAD_REST_MS = 100;

interface PlayState {
  playhead: number;
  playing: boolean;
  selections: number;
  setPlayhead(masterSec: number): void;
  setPlaying(playing: boolean): void;
}

export interface PlayedMode<S extends PlayState = PlayState> {
  mode: 'edit' | 'bulk';
  store: UseBoundStore<StoreApi<S>>;
  playback: ClipPlayback;
}

/** What a video element needs to play the clip on stage as it is cut. */
export function usePiecePlayer<S extends PlayState>(
  { mode, store, playback }: PlayedMode<S>,
  clipId: string,
  copy: Pick<StageMedia, 'preparing'> & Pick<OpenedMedia, 'waitFor'>,
) {
  const latestCopy = useRef(copy);
  latestCopy.current = copy;
  const guard = useCutGuard();
  const [player] = useState(() =>
    createPiecePlayer(
      {
        playhead: () => store.getState().playhead,
        playing: () => store.getState().playing,
        preparing: () => latestCopy.current.preparing,
        waitFor: (sourceSec) => latestCopy.current.waitFor(sourceSec),
        setPlayhead: (masterSec) => store.getState().setPlayhead(masterSec),
        setPlaying: (playing) => store.getState().setPlaying(playing),
      },
      guard,
    ),
  );
  const playhead = store((state) => state.playhead);
  const playing = store((state) => state.playing);
  const spans = playback.spans();
  const cuts = playback.cuts();

  const ref = useCallback(
    (element: HTMLVideoElement) => {
      player.attach(element);
      guard.attach(element);
      setVideoEl(mode, element);
      return () => {
        player.attach(null);
        guard.attach(null);
        setVideoEl(mode, null);
      };
    },
    [player, guard, mode],
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: the player reads the playhead from the store.
  useLayoutEffect(() => {
    player.follow({ clipId, spans, cuts });
    const timer = setTimeout(player.rest, PLAYHEAD_REST_MS);
    return () => clearTimeout(timer);
  }, [player, clipId, spans, cuts, playhead]);
  useEffect(() => player.setPlaying(playing), [player, playing]);
  // Left as it is, the clip would start by itself when its stage comes back.
  useEffect(() => () => store.getState().setPlaying(false), [store]);

  return {
    ref,
    onTimeUpdate: player.onTimeUpdate,
    onPause: player.onPause,
    onEnded: player.onEnded,
    onLoadedMetadata: player.onLoaded,
  };
}
