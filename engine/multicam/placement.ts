// Where each file lies on the master's clock, and which one to read for a stretch of it.
import { isInStep, masterAudioIndex } from '../../shared/multicam/cameras.ts';
import { roundMs, type Span } from '../../shared/records/time.ts';
import type { ShootPlan } from './shootPlan.ts';

/** File seconds = `atZero` + `rate` × master seconds. */
export interface FileClock {
  atZero: number;
  rate: number;
}

export const fileSecAt = ({ atZero, rate }: FileClock, masterSec: number): number =>
  atZero + rate * masterSec;
export const masterSecAt = ({ atZero, rate }: FileClock, fileSec: number): number =>
  (fileSec - atZero) / rate;

/** `start` and `end` are master seconds, and may lie outside the master. */
export interface PlacedFile extends Span, FileClock {
  path: string;
  camera: number;
  segment: number;
  /** Else nobody knows what it shows at a master second: it may be minutes off, or another conversation. */
  isInStep: boolean;
}

/** The master second at which a plan's offset holds exactly: the middle of what the master uses of the file. */
export const offsetHoldsAt = (offsetSec: number, durationSec: number, masterEnd: number): number =>
  (Math.max(0, -offsetSec) + Math.min(masterEnd, durationSec - offsetSec)) / 2;

export function placedFiles(
  plan: Pick<ShootPlan, 'cameras' | 'masterSpan' | 'masterAudioCamera'>,
): PlacedFile[] {
  const { cameras, masterSpan } = plan;
  const soundCamera = masterAudioIndex(plan);
  return cameras.flatMap((whole, camera) =>
    (whole.segments ?? [whole]).map((file, segment) => {
      const { path, offsetSec, driftPpm = 0, durationSec } = file;
      const lengthSec = durationSec ?? masterSpan.end + offsetSec;
      const drift = driftPpm / 1e6;
      const clock = {
        atZero: offsetSec - drift * offsetHoldsAt(offsetSec, lengthSec, masterSpan.end),
        rate: 1 + drift,
      };
      const [start, end] = [0, lengthSec].map((fileSec) => roundMs(masterSecAt(clock, fileSec)));
      return {
        ...{ path, camera, segment, ...clock, start: start!, end: end! },
        isInStep: camera === soundCamera || isInStep(file),
      };
    }),
  );
}

/** A stretch of the master that one file serves; null where none does. */
interface FileRun extends Span {
  file: PlacedFile | null;
}

/**
 * Divides a stretch of the master among the files of the cameras, the earlier in the list the better. A file also
 * serves a hole of up to `bridgeSec` beside it: a camera's files seldom meet exactly.
 */
export function fileRuns(
  files: readonly PlacedFile[],
  cameras: readonly number[],
  { start, end }: Span,
  bridgeSec: number,
): FileRun[] {
  const [wanted, ...others] = cameras;
  if (wanted === undefined) return [{ start, end, file: null }];
  const own = files.filter(({ camera }) => camera === wanted).sort((a, b) => a.start - b.start);
  const runs: FileRun[] = [];
  let at = start;
  for (const file of own) {
    if (at >= end || file.end <= at || file.start >= end) continue;
    if (file.start - at > bridgeSec) {
      runs.push(...fileRuns(files, others, { start: at, end: file.start }, bridgeSec));
      at = file.start;
    }
    const until = end - file.end <= bridgeSec ? end : file.end;
    runs.push({ start: at, end: until, file });
    at = until;
  }
  return at < end ? [...runs, ...fileRuns(files, others, { start: at, end }, bridgeSec)] : runs;
}
