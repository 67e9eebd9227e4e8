import { useEffect, useLayoutEffect, useSyncExternalStore } from 'react';
import type { MulticamAnalysis } from '../../../../shared/records/multicam.ts';
import {
  configureMulticamClock,
  getMulticamClock,
  liveMasterTime,
  releaseMulticamClock,
  subscribeMulticamClock,
} from '../../../lib/multicam/mixer/mixerClock.ts';
import { soundIndex } from '../../../lib/multicam/rig/cameraChecks.ts';
import { createFrameLoop } from '../../../lib/player/frameLoop.ts';

/** The screen that calls this owns the mixer clock for as long as it shows. */
export function useMulticamClockOwner(analysis: MulticamAnalysis | null): void {
  useLayoutEffect(
    () =>
      configureMulticamClock(analysis?.cameras ?? [], soundIndex(analysis), analysis?.masterSpan.end ?? 0),
    [analysis],
  );
  useEffect(() => releaseMulticamClock, []);
}

function subscribeFrames(callback: () => void): () => void {
  const loop = createFrameLoop(callback, () => getMulticamClock().playing);
  const unsubscribe = subscribeMulticamClock(() => {
    callback();
    loop.kick();
  });
  loop.kick();
  return () => {
    unsubscribe();
    loop.stop();
  };
}

/** Something of the master time, checked every frame; the caller is drawn again only when that changes. */
export const useAtMasterTime = <T>(select: (masterSec: number) => T): T =>
  useSyncExternalStore(subscribeFrames, () => select(liveMasterTime()));

export const useMulticamPlaying = (): boolean =>
  useSyncExternalStore(subscribeMulticamClock, () => getMulticamClock().playing);
