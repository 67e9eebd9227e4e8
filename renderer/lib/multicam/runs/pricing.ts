import { lumvex } from '../../../../bridge/client.ts';
import { cameraKey, isOneFileRig, rigKey, rigOf } from '../../../../shared/multicam/rig.ts';
import { api } from '../../api/api.ts';
import type { CameraRig } from '../rig/cameraRig.ts';
import { bridgeRig, probeSeconds } from './askHost.ts';
import { cameraMissing } from './runTexts.ts';

/** The price of the next analysis. */
export interface AnalysisOffer {
  /** The index of a camera whose files can't be read. */
  missing: number | null;
  cost: number;
  /** A saved analysis exists, but can't be read. */
  unreadable?: true;
}

/** A shoot of several files for each camera, and the length that its files add up to. */
export interface Shoot {
  /** Its `measuredKey`. */
  key: string;
  probedSec: number;
}

/** Gaps between the files make a shoot longer than its files. */
export interface MeasuredShoot extends Shoot {
  measuredSec: number;
}

const listsOf = ({ cameras, extraFiles }: CameraRig) => rigOf(cameras, extraFiles);

export const hasSeveralFileCameras = (rig: CameraRig): boolean => !isOneFileRig(listsOf(rig));

/** Names a rig whatever its order. */
export const paidKeyOf = (rig: CameraRig): string => rigKey(listsOf(rig));

/** Names a rig in its order: camera 1 sets the master, and so its length. */
export const measuredKey = (rig: CameraRig): string => listsOf(rig).map(cameraKey).join('\n');

export const sameShoot = (a: Shoot | null, b: Shoot): boolean =>
  a?.key === b.key && a.probedSec === b.probedSec;

/** The longest camera, in whole seconds. */
const rigSeconds = (durations: readonly (readonly number[])[]): number =>
  Math.ceil(Math.max(...durations.map((files) => files.reduce((sum, sec) => sum + sec, 0))));

const quoteSeconds = (shoot: Shoot, measured: MeasuredShoot | null): number =>
  measured && sameShoot(measured, shoot) ? Math.max(shoot.probedSec, measured.measuredSec) : shoot.probedSec;

/** `seconds` is the length to price, `probedSec` the length of the files. */
type RigProbe = { missing: null; seconds: number; probedSec: number } | { missing: number; error: string };

export async function probeRig(rig: CameraRig, measured: MeasuredShoot | null): Promise<RigProbe> {
  const lists = listsOf(rig);
  const durations = await Promise.all(lists.map((files) => Promise.all(files.map(probeSeconds))));
  for (const [camera, files] of durations.entries()) {
    const unread = files.findIndex((sec) => !(sec > 0));
    if (unread >= 0) return { missing: camera, error: cameraMissing(camera, lists[camera]![unread]!) };
  }
  const probedSec = isOneFileRig(lists) ? Math.round(durations[0]![0]!) : rigSeconds(durations);
  return { missing: null, probedSec, seconds: quoteSeconds({ key: measuredKey(rig), probedSec }, measured) };
}

export const analysisJob = (durationSec: number) => ({ mode: 'multicam' as const, durationSec });

export const paidQuote = async (seconds: number): Promise<number> =>
  (await api.estimate(analysisJob(seconds))).totalTokens;

/** Where the rig's master is rendered. When a camera can't be read, the failure names it. */
export async function outputPathOf(rig: CameraRig): Promise<string> {
  try {
    return await lumvex().multicamOutputPath(bridgeRig(rig));
  } catch (error) {
    const probe = await probeRig(rig, null);
    throw probe.missing === null ? error : new Error(probe.error);
  }
}
