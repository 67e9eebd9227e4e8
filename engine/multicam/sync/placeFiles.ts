import type { CameraSegment } from '../../../shared/records/multicam.ts';
import { type FileClock, masterSecAt } from '../placement.ts';
import type { SoundMatch } from './matchSound.ts';

export interface ShootFile {
  path: string;
  camera: number;
  durationSec: number;
  /** When it began by its camera's clock; null when the file doesn't tell. */
  createdSec: number | null;
  /** The same, guessed from when the file was last written. */
  writtenSec: number;
}

export interface Placed extends FileClock, Pick<CameraSegment, 'placedBy' | 'syncConfidence'> {
  file: ShootFile;
}

type MatchFiles = (a: ShootFile, b: ShootFile) => Promise<SoundMatch | null>;

/** Clocks tell whole seconds: files that they put closer than this are one recording that the camera split. */
const SEAMLESS_SEC = 2;
/** Cameras may repeat a few frames where they split a recording. */
const OVERLAP_SEC = 1;

export const startOf = (placed: Placed): number => masterSecAt(placed, 0);
export const endOf = (placed: Placed): number => masterSecAt(placed, placed.file.durationSec);

const later = (placed: Placed, sec: number): Placed => ({
  ...placed,
  atZero: placed.atZero - placed.rate * sec,
});

const collide = (a: Placed, b: Placed): boolean =>
  a.file.camera === b.file.camera &&
  Math.min(endOf(a), endOf(b)) - Math.max(startOf(a), startOf(b)) > OVERLAP_SEC;

/** Camera by camera in the order of recording. Copying changes a file's time, so its name is the better guess. */
function inRecordingOrder(files: readonly ShootFile[]): ShootFile[] {
  const isTimed = (camera: number) =>
    files.every((file) => file.camera !== camera || file.createdSec !== null);
  return files.toSorted(
    (a, b) =>
      a.camera - b.camera ||
      (isTimed(a.camera) ? a.createdSec! - b.createdSec! : 0) ||
      a.path.localeCompare(b.path, 'en', { numeric: true }),
  );
}

/** The first waiting file and all that its sound links it to, on its clock. Takes them out of `waiting`. */
async function takeLinked(waiting: ShootFile[], match: MatchFiles): Promise<Placed[]> {
  const group: Placed[] = [
    { file: waiting.shift()!, atZero: 0, rate: 1, placedBy: 'reference', syncConfidence: 1 },
  ];
  for (const known of group) {
    for (const file of waiting.filter(({ camera }) => camera !== known.file.camera)) {
      const found = await match(known.file, file);
      if (!found) continue;
      const placed: Placed = {
        file,
        atZero: found.atZero + found.rate * known.atZero,
        rate: found.rate * known.rate,
        placedBy: 'audio',
        syncConfidence: Math.min(known.syncConfidence, found.confidence),
      };
      // The same jingle in two takes matches too, but a camera records one file at a time.
      if (group.some((other) => collide(other, placed))) continue;
      group.push(placed);
      waiting.splice(waiting.indexOf(file), 1);
    }
  }
  return group;
}

/** How long after one file's start another of its camera began. */
function clockGap(earlier: ShootFile, next: ShootFile): number {
  const timed = earlier.createdSec !== null && next.createdSec !== null;
  const gap = timed ? next.createdSec! - earlier.createdSec! : next.writtenSec - earlier.writtenSec;
  return gap < earlier.durationSec + SEAMLESS_SEC ? earlier.durationSec : gap;
}

/** The master second at which a file begins by the clocks. */
function clockStart(file: ShootFile, placed: readonly Placed[], order: readonly ShootFile[]): number {
  const siblings = placed
    .filter((other) => other.file.camera === file.camera)
    .sort((a, b) => order.indexOf(a.file) - order.indexOf(b.file));
  const before = siblings.findLast((other) => order.indexOf(other.file) < order.indexOf(file));
  if (before) return startOf(before) + clockGap(before.file, file);
  if (siblings[0]) return startOf(siblings[0]) - clockGap(file, siblings[0].file);
  // The clocks of two cameras are believed only when they make the recordings overlap.
  const first = placed[0]!;
  const start =
    file.createdSec !== null && first.file.createdSec !== null ? file.createdSec - first.file.createdSec : 0;
  return start > -file.durationSec && start < Math.max(...placed.map(endOf)) ? start : 0;
}

/** Lays files that no sound links to the placed ones where their clock puts them, clear of their cameras' others. */
function placeByClock(
  group: readonly Placed[],
  placed: readonly Placed[],
  order: readonly ShootFile[],
): Placed[] {
  const anchor = group[0]!.file;
  // A new session, in step with the sound camera's next file; anything else is only as good as the clock.
  const isSession = anchor.camera === 0 && group.length > 1;
  let moved = group.map((one) => ({
    ...later(one, clockStart(anchor, placed, order)),
    ...(!isSession && { placedBy: 'metadata' as const, syncConfidence: 0 }),
  }));
  for (;;) {
    const overlaps = moved.flatMap((one) =>
      placed.filter((other) => collide(one, other)).map((other) => endOf(other) - startOf(one)),
    );
    if (overlaps.length === 0) return moved;
    moved = moved.map((one) => later(one, Math.max(...overlaps)));
  }
}

/** Takes out the breaks in which no camera ran. */
function closeBreaks(placed: readonly Placed[]): { placed: Placed[]; sessionStarts: number[] } {
  const sessionStarts: number[] = [];
  let [reached, removed] = [Math.min(...placed.map(startOf)), 0];
  const closed = placed
    .toSorted((a, b) => startOf(a) - startOf(b))
    .map((one) => {
      const pause = Math.max(0, startOf(one) - reached);
      removed += pause;
      if (pause > SEAMLESS_SEC) sessionStarts.push(startOf(one) - removed);
      reached = Math.max(reached, endOf(one));
      return later(one, -removed);
    });
  return { placed: closed, sessionStarts };
}

/**
 * Places every file on the master's clock, whose 0 is where camera 0 begins: by sound wherever that links files, else
 * by the cameras' clocks. The answer is in order of time.
 */
export async function placeFiles(files: readonly ShootFile[], match: MatchFiles) {
  const order = inRecordingOrder(files);
  const waiting = [...order];
  const all = await takeLinked(waiting, match);
  while (waiting.length > 0) all.push(...placeByClock(await takeLinked(waiting, match), all, order));
  const { placed, sessionStarts } = closeBreaks(all);
  const zero = startOf(placed.find(({ file }) => file.camera === 0)!);
  return {
    placed: placed.map((one) => later(one, -zero)),
    sessionStarts: sessionStarts.map((sec) => sec - zero),
  };
}
