import type { AnalysedCamera, CameraSegment, MulticamAnalysis } from '../records/multicam.ts';
import type { TimePair } from '../records/people.ts';
import { MULTICAM_MIN_SYNC_CONFIDENCE } from './limits.ts';

interface CameraOfFiles {
  path: string;
  segments?: readonly { path: string }[];
}

type Placed = Pick<CameraSegment, 'offsetSec' | 'durationSec'>;

export const cameraFiles = ({ path, segments }: CameraOfFiles): string[] =>
  segments?.length ? segments.map((segment) => segment.path) : [path];

export const hasSeveralFiles = ({ segments }: CameraOfFiles): boolean => (segments?.length ?? 0) > 1;

/** Where the files lie on the master's clock, sorted by start. */
const spansOf = (segments: readonly Placed[]): TimePair[] =>
  segments
    .map(({ offsetSec, durationSec }): TimePair => [0 - offsetSec, durationSec - offsetSec])
    .sort((a, b) => a[0] - b[0]);

/** The master seconds in which a camera has picture; null where the analysis doesn't tell. */
export const cameraCoverage = ({ coverage, segments }: AnalysedCamera): TimePair[] | null =>
  coverage ?? (segments ? spansOf(segments) : null);

/** The coverage that a plan stores: the files' spans cut to the master, and joined where they touch. */
export function engineCoverage(segments: readonly Placed[], masterEnd: number): TimePair[] {
  const joined: TimePair[] = [];
  for (const [from, to] of spansOf(segments)) {
    const [start, end] = [Math.max(0, from), Math.min(masterEnd, to)];
    if (end <= start) continue;
    const last = joined.at(-1);
    if (last && start <= last[1]) last[1] = Math.max(last[1], end);
    else joined.push([start, end]);
  }
  return joined;
}

/** The length of a camera's stitched preview, which runs on the camera's own clock. */
export const stitchedLengthSec = (
  { offsetSec }: Pick<AnalysedCamera, 'offsetSec'>,
  masterEnd: number,
): number => Math.max(0, masterEnd + offsetSec);

export const isAnalysisComplete = (analysis: MulticamAnalysis | null | undefined): boolean =>
  !!analysis && analysis.shots.length > 0 && !!analysis.stages.arbitrate;

/** Whether a file could be put in step, or a camera as a whole. */
export const isInStep = ({ syncConfidence }: Pick<CameraSegment, 'syncConfidence'>): boolean =>
  syncConfidence >= MULTICAM_MIN_SYNC_CONFIDENCE;

type SyncedCamera = Pick<AnalysedCamera, 'syncConfidence' | 'segments' | 'role'>;

/** All cameras, with these first. One of which no file is in step stands in only when nobody else can. */
export function preferring(cameras: readonly SyncedCamera[], ...first: number[]): number[] {
  const isStray = (index: number): boolean => {
    const { segments, ...camera } = cameras[index]!;
    return !(segments ?? [camera]).some(isInStep);
  };
  const others = [...cameras.keys()].sort((a, b) => Number(isStray(a)) - Number(isStray(b)));
  return [...new Set([...first, ...others])];
}

/** The cameras that may show a shot: its own, then those that stand in where that one has no picture. */
export function camerasFor(cameras: readonly SyncedCamera[], camera: number): number[] {
  const wide = cameras.findIndex(({ role }) => role === 'wide');
  return preferring(cameras, camera, Math.max(0, wide));
}

/** The camera whose sound is the master's; camera 0 when the plan names none of its cameras. */
export const masterAudioIndex = (plan: {
  cameras: readonly { id?: unknown }[];
  masterAudioCamera?: unknown;
}): number =>
  Math.max(
    0,
    plan.cameras.findIndex(({ id }) => id === plan.masterAudioCamera),
  );
