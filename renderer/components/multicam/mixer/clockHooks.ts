import { useEffect, useLayoutEffect, useRef, useSyncExternalStore } from 'react';
import type { MulticamAnalysis } from '../../../../shared/records/multicam.ts';
import {
  configureMulticamClock,
  getMulticamClock,
  liveMasterTime,
  releaseMulticamClock,
  seekMulticam,
  subscribeMulticamClock,
} from '../../../lib/multicam/mixer/mixerClock.ts';
import { soundIndex } from '../../../lib/multicam/rig/cameraChecks.ts';
import { createFrameLoop } from '../../../lib/player/frameLoop.ts';

/** Where the playhead stood when the screen was left: a released clock forgets it. */
let left: { rig: string; masterSec: number } | null = null;

/** The screen that calls this owns the mixer clock for as long as it shows. */
export function useMulticamClockOwner(analysis: MulticamAnalysis | null): void {
  const rig = useRef('');
  useLayoutEffect(() => {
    const cameras = analysis?.cameras ?? [];
    configureMulticamClock(cameras, soundIndex(analysis), analysis?.masterSpan.end ?? 0);
    rig.current = cameras.map(({ path }) => path).join('\n');
    if (left?.rig === rig.current) seekMulticam(left.masterSec);
    left = null;
  }, [analysis]);
  useEffect(
    () => () => {
      left = { rig: rig.current, masterSec: getMulticamClock().masterTime };
      releaseMulticamClock();
    },
    [],
  );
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
