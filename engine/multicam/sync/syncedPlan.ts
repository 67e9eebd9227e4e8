/*
 * Builds the first plan of a shoot from files that already have their place on the master's clock.
 * The end of camera 0's last file sets the master's length, and the offsets, coverage, session
 * borders and warnings all depend on it. With one file per camera the plan stays flat; a single
 * extra file gives every camera segments and the plan its sessions.
 */
import { basename } from 'node:path';
import { engineCoverage } from '../../../shared/multicam/cameras.ts';
import { roundMs, type Span } from '../../../shared/records/time.ts';
import { fileSecAt, offsetHoldsAt } from '../placement.ts';
import type { PlanSegment, ShootCamera, ShootPlan } from '../shootPlan.ts';
import { endOf, type Placed, startOf } from './placeFiles.ts';

/**
 * A tiny negative value rounds to negative zero, which `|| 0` turns into a plain 0: -0.000001 at 5
 * digits, for example.
 */
const rounded = (value: number, digits: number): number => Number(value.toFixed(digits)) || 0;

function segmentOf(placed: Placed, signature: string, masterEnd: number): PlanSegment {
  const { file, placedBy, syncConfidence, rate } = placed;
  // At a rate other than 1 the gap between file time and master time changes along the file, so
  // the offset is measured at one chosen moment. A rate of 1.00002 is stored as 20 ppm.
  const middle = offsetHoldsAt(-startOf(placed), file.durationSec, masterEnd);
  return {
    path: file.path,
    offsetSec: rounded(fileSecAt(placed, middle) - middle, 5),
    driftPpm: rounded((rate - 1) * 1e6, 2),
    durationSec: file.durationSec,
    syncConfidence: rounded(syncConfidence, 2),
    placedBy,
    signature,
  };
}

function warningsOf(placed: Placed, masterEnd: number): string[] {
  const name = basename(placed.file.path);
  if (startOf(placed) >= masterEnd || endOf(placed) <= 0)
    return [`${name} was recorded while camera 1 wasn't, so the episode doesn't use it.`];
  return placed.placedBy === 'metadata'
    ? [`${name} couldn't be matched by its sound, so it was placed by the camera's clock.`]
    : [];
}

function sessionsOf(starts: readonly number[], masterEnd: number): Span[] {
  // Starts must ascend, as nothing sorts them here. Starts of 0, 10 and 30 with a master of 25 s
  // give the spans 0 to 10 and 10 to 25.
  const borders = [0, ...starts.map(roundMs).filter((sec) => sec > 0 && sec < masterEnd), masterEnd];
  return borders.slice(1).map((end, index) => ({ start: borders[index]!, end }));
}

/** The plan of a shoot that is in step and not yet heard. The master lasts as long as camera 0 records. */
export function syncedPlan(
  { placed, sessionStarts }: { placed: readonly Placed[]; sessionStarts: readonly number[] },
  signatureOf: (path: string) => string,
): ShootPlan {
  const ofCamera = (camera: number) => placed.filter(({ file }) => file.camera === camera);
  const end = roundMs(Math.max(...ofCamera(0).map(endOf)));
  // Cameras must be numbered from 0 without gaps, or a camera below has no first segment to read.
  const count = new Set(placed.map(({ file }) => file.camera)).size;
  const isSegmented = placed.length > count;
  const cameras = Array.from({ length: count }, (_, index): ShootCamera => {
    const segments = ofCamera(index).map((one) => segmentOf(one, signatureOf(one.file.path), end));
    const { path, offsetSec, driftPpm, durationSec, signature } = segments[0]!;
    return {
      ...{ id: `cam${index}`, path, role: 'closeup', offsetSec, proxyPath: null, signature },
      syncConfidence: Math.min(...segments.map(({ syncConfidence }) => syncConfidence)),
      ...(isSegmented ? { segments, coverage: engineCoverage(segments, end) } : { driftPpm, durationSec }),
    };
  });
  return {
    cameras,
    masterAudioCamera: 'cam0',
    masterSpan: { start: 0, end },
    shots: [],
    words: [],
    stages: { ingest: true, sync: true },
    ...(isSegmented && { sessions: sessionsOf(sessionStarts, end) }),
    warnings: placed.flatMap((one) => warningsOf(one, end)),
  };
}
