// The faces of an interview's whole picture at one moment, and what a click on that picture means.
import { isAddedTrack } from '../../../../shared/framing/tracks.ts';
import { clamp } from '../../../../shared/general/clamp.ts';
import type { AddedClick } from '../../../../shared/records/people.ts';
import type { AddedPerson } from '../../../../shared/records/streetProject.ts';
import { faceAt } from '../../framing/faceBox.ts';
import {
  addedCentreAt,
  clickAt,
  DEFAULT_FACE_H,
  type Followed,
  inSpans,
  nearestInTime,
  seenAt,
} from '../framing/addedPeople.ts';
import { type CentredBox, squareBox, upperMedian } from '../framing/faceGeometry.ts';
import { nearestBy, segmentHolding } from '../framing/streetDoc.ts';
import {
  decidingScan,
  drawsScan,
  type MaybeDoc,
  type MaybeScan,
  type ScanShown,
  scanEnd,
} from './scanShown.ts';

export interface MasterFace extends CentredBox {
  track: number;
}

export type Follows = (track: number) => Followed;

/** Each track at most once; a scanned face goes by the number of its twin in the framing. */
export function facesAt(
  scan: MaybeScan,
  doc: MaybeDoc,
  draft: MaybeDoc,
  added: readonly AddedPerson[] | undefined,
  follows: Follows,
  t: number,
  shown?: ScanShown,
): MasterFace[] {
  // The first box offered for a track wins, so the order of the loops below is the priority:
  // framing, then people added by hand, then the scan.
  const faces = new Map<number, MasterFace>();
  const offer = (track: number, box: CentredBox): void => {
    // A box without area doesn't claim its track, so a later source can still supply one.
    if (!faces.has(track) && box.w > 0 && box.h > 0) faces.set(track, { track, ...box });
  };
  const deciding = decidingScan(scan, shown);
  // Up to the scan's end a deciding scan replaces the framing's faces; after it the framings are
  // read again.
  const scanRules = deciding !== null && t <= scanEnd(deciding, shown);
  const framings = [doc, draft].filter((framing) => !!framing);

  for (const framing of scanRules ? [] : framings)
    for (const region of segmentHolding(framing, t)?.regions ?? []) {
      // Added tracks are skipped here because they are placed from their clicks further down.
      const face = !isAddedTrack(region.track) && faceAt(region, t);
      if (face) offer(region.track, squareBox(face, framing.sourceWidth, framing.sourceHeight));
    }

  for (const person of added ?? []) {
    // Needs at least one click per added person: the first one fixes the size of the box, while
    // the centre depends on the time.
    const [followed, { w, h }] = [follows(person.track), person.clicks[0]!];
    if (seenAt(person, followed, t)) offer(person.track, { ...addedCentreAt(person, followed, t), w, h });
  }

  if (scan)
    for (const scanned of scan.tracks) {
      // If scanned track 5 is matched to framing track 2, its box is offered as 2 and dropped when
      // the framing already gave a box for 2. Without a framing the scan's own numbers stand.
      const twin = framings.length > 0 ? shown?.matched.get(scanned.track) : undefined;
      const isDrawn = scanRules || twin !== undefined || drawsScan(scanned.track, framings.length > 0, shown);
      // Outside its spans a scanned track offers nothing, even if it has a sample close by in
      // time.
      const sample = isDrawn && inSpans(scanned, t) && nearestInTime(scanned.samples, t);
      if (sample) offer(twin ?? scanned.track, squareBox(sample, scan.width, scan.height));
    }
  return [...faces.values()];
}

/** The smallest box under the point. */
export const hitFace = (faces: readonly MasterFace[], x: number, y: number): MasterFace | null =>
  nearestBy(
    faces.filter((face) => Math.abs(x - face.x) <= face.w / 2 && Math.abs(y - face.y) <= face.h / 2),
    ({ w, h }) => w * h,
  ) ?? null;

/**
 * The median over all samples of all tracks, so a few odd heights hardly move it; a missing or
 * empty scan falls back to the default height.
 */
function scanFaceH(scan: MaybeScan): number {
  const heights = scan?.tracks.flatMap(({ samples }) => samples.map(({ h }) => h)) ?? [];
  return heights.length > 0 ? upperMedian(heights) : DEFAULT_FACE_H;
}

/**
 * With a framing, `clickAt` makes the box. Otherwise the point is held inside the picture, so an x
 * of 1.2 becomes 1, and the box gets the scan's typical face height.
 */
export function clickBoxAt(doc: MaybeDoc, scan: MaybeScan, x: number, y: number, t: number): AddedClick {
  if (doc) return clickAt(doc, x, y, t);
  const face = { x: clamp(x, 0, 1), y: clamp(y, 0, 1), h: scanFaceH(scan) };
  return { t, ...squareBox(face, scan?.width ?? 0, scan?.height ?? 0) };
}

type MasterClickPlan =
  { kind: 'name' | 'talk' | 'claim'; track: number } | { kind: 'add'; click: AddedClick };

/**
 * A right click names the face under it and does nothing on empty picture. A left click adds
 * somebody when `armed`, even on top of a face, or when it hits none; on a face it otherwise means
 * talking if there are words and a claim if not.
 */
export function masterClickPlan(
  hit: MasterFace | null,
  { right, armed, hasWords, click }: { right: boolean; armed: boolean; hasWords: boolean; click: AddedClick },
): MasterClickPlan | null {
  if (right) return hit && { kind: 'name', track: hit.track };
  if (armed || !hit) return { kind: 'add', click };
  return { kind: hasWords ? 'talk' : 'claim', track: hit.track };
}
