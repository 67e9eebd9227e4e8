import { lumvex } from '../../../../bridge/client.ts';
import { bounded } from '../../../../shared/general/bounded.ts';
import { isStrArr } from '../../../../shared/general/typeGuards.ts';
import { MULTICAM_BRIDGE_TIMEOUT_MS } from '../../../../shared/multicam/limits.ts';
import { isPermutation, rigArg, rigOf } from '../../../../shared/multicam/rig.ts';
import type {
  CameraList,
  MulticamAnalysis,
  RecutPick,
  RecutVerdict,
} from '../../../../shared/records/multicam.ts';
import { lengthOf } from '../../media/lengthOf.ts';
import type { CameraRig } from '../rig/cameraRig.ts';
import { dropFailedFeeds } from './failedFeeds.ts';
import { proxylessCameras } from './proxylessCameras.ts';

/** "yes": a saved transcript fits the rig, and its next analysis is free. */
export type TranscriptState = 'yes' | 'no' | 'unreadable';

export const bridgeRig = ({ cameras, extraFiles }: CameraRig): CameraList => rigArg(cameras, extraFiles);

/** A sleeping or unplugged drive can hold a request up for minutes. */
export const inTime = <T, F>(request: Promise<T>, fallback: F): Promise<T | F> =>
  bounded(request, MULTICAM_BRIDGE_TIMEOUT_MS, fallback);

/** Null when there is none, it can't be read, or the footage has changed. */
export const readAnalysis = (rig: CameraRig): Promise<MulticamAnalysis | null> =>
  lumvex()
    .multicamReadAnalysis(bridgeRig(rig))
    .catch(() => null);

/** The leads in the order in which the saved plan was made; without an answer, the rig's own order. */
export async function engineOrderOf(rig: CameraRig): Promise<readonly string[]> {
  // A rig with a missing file is refused here; the probe that follows names the camera.
  const order = await inTime(lumvex().multicamEngineOrder(bridgeRig(rig)), null).catch(() => null);
  return isStrArr(order) && isPermutation(rig.cameras, order) ? order : rig.cameras;
}

export async function transcriptOnDisk(rig: CameraRig): Promise<TranscriptState> {
  const answer = await inTime(lumvex().multicamHasTranscript(bridgeRig(rig)), 'unreadable').catch(
    () => false,
  );
  return answer === true ? 'yes' : answer === 'unreadable' ? 'unreadable' : 'no';
}

export const recutCheckOf = (rig: CameraRig, pick: RecutPick | undefined): Promise<RecutVerdict> =>
  inTime(lumvex().multicamRecutCheck(bridgeRig(rig), pick), 'unreadable' as const).catch(() => 'unreadable');

/** The cameras that need no preview file. */
export async function playableCameras(rig: CameraRig, soundCamera: number): Promise<number[]> {
  const files = rigOf(rig.cameras, rig.extraFiles);
  return dropFailedFeeds(await inTime(proxylessCameras(files, soundCamera), []), files);
}

/** 0 for a file that can't be read. */
export const probeSeconds = (path: string): Promise<number> =>
  inTime(lengthOf(path, { interactive: true }), 0);
