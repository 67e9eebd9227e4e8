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

type Synced = Pick<CameraSegment, 'syncConfidence'>;

/** Whether a file could be put in step, or a camera as a whole. */
export const isInStep = ({ syncConfidence }: Synced): boolean =>
  syncConfidence >= MULTICAM_MIN_SYNC_CONFIDENCE;

/** All cameras, with these first. One of which no file is in step stands in only when nobody else can. */
export function preferring(
  cameras: readonly (Synced & { segments?: readonly Synced[] })[],
  ...first: number[]
): number[] {
  const isStray = (index: number): boolean => {
    const { segments, ...camera } = cameras[index]!;
    return !(segments ?? [camera]).some(isInStep);
  };
  const others = [...cameras.keys()].sort((a, b) => Number(isStray(a)) - Number(isStray(b)));
  return [...new Set([...first, ...others])];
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
