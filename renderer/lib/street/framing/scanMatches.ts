// The framing pass and the face scan see an interview's faces apart, so one person often has a track of each.
import { timelineToDoc } from '../../../../shared/framing/layoutDoc.ts';
import { isAddedTrack, isScanTrack } from '../../../../shared/framing/tracks.ts';
import { memoizeWeak } from '../../../../shared/general/memoizeWeak.ts';
import { FLOAT_NOISE } from '../../../../shared/general/sameValue.ts';
import { without } from '../../../../shared/general/without.ts';
import type {
  FaceSample,
  LayoutDoc,
  LayoutRegion,
  ReframeTimeline,
} from '../../../../shared/records/framing.ts';
import type { FaceScan, FaceTrack } from '../../../../shared/records/people.ts';
import { middleOf } from '../../../../shared/records/time.ts';
import { faceAt } from '../../framing/faceBox.ts';
import { nearestInTime, trackedRegion } from './addedPeople.ts';
import { iou, squareBox } from './faceGeometry.ts';
import { extentOf, padDocToDuration, segmentHolding } from './streetDoc.ts';
import type { Faces } from './turnFraming.ts';

const SCAN_MATCH_IOU = 0.4;
const SCAN_MATCH_MIN_SAMPLES = 3;

/** Scan track → framing track, one to one. */
export type ScanMatches = ReadonlyMap<number, number>;
export type MaybeScan = FaceScan | null | undefined;

const NO_MATCHES: ScanMatches = new Map();

function candidatesOf({ track: scanned, samples }: FaceTrack, scan: FaceScan, doc: LayoutDoc) {
  const overlaps = new Map<number, { sum: number; count: number }>();
  for (const sample of samples)
    for (const region of segmentHolding(doc, sample.t)?.regions ?? []) {
      const face = !isAddedTrack(region.track) && !isScanTrack(region.track) && faceAt(region, sample.t);
      if (!face) continue;
      const overlap = iou(
        squareBox(sample, scan.width, scan.height),
        squareBox(face, doc.sourceWidth, doc.sourceHeight),
      );
      const { sum, count } = overlaps.get(region.track) ?? { sum: 0, count: 0 };
      overlaps.set(region.track, { sum: sum + overlap, count: count + 1 });
    }
  return [...overlaps]
    .map(([framed, { sum, count }]) => ({ scanned, framed, count, mean: sum / count }))
    .filter(({ count, mean }) => count >= SCAN_MATCH_MIN_SAMPLES && mean >= SCAN_MATCH_IOU - FLOAT_NOISE);
}

/** Remembered: the stage, the people panel and the store all ask, and every sample is compared. */
const matcherOf = memoizeWeak((scan: FaceScan) =>
  memoizeWeak((doc: LayoutDoc): ScanMatches => {
    const candidates = scan.tracks.flatMap((track) => candidatesOf(track, scan, doc));
    candidates.sort((a, b) => b.mean - a.mean || a.scanned - b.scanned || a.framed - b.framed);
    const matches = new Map<number, number>();
    for (const { scanned, framed } of candidates)
      if (!matches.has(scanned) && ![...matches.values()].includes(framed)) matches.set(scanned, framed);
    return matches;
  }),
);

export const matchScanToDraft = (scan: MaybeScan, doc: LayoutDoc | null | undefined): ScanMatches =>
  scan && doc ? matcherOf(scan)(doc) : NO_MATCHES;

/** Without the pairs that the user has given two different names. */
export function namedApart(matches: ScanMatches, faces: Faces): ScanMatches {
  const agreed = [...matches].filter(
    ([scanned, framed]) => !faces[scanned] || !faces[framed] || faces[scanned] === faces[framed],
  );
  return agreed.length === matches.size ? matches : new Map(agreed);
}

const engineDocs = new WeakMap<ReframeTimeline, { extent: number; doc: LayoutDoc }>();

function engineDoc(timeline: ReframeTimeline, extent: number): LayoutDoc {
  const known = engineDocs.get(timeline);
  const doc = known?.extent === extent ? known.doc : padDocToDuration(timelineToDoc(timeline), extent);
  engineDocs.set(timeline, { extent, doc });
  return doc;
}

/** Against the engine's own faces where there are any: an edited framing has moved them. */
export function matchScanToEngine(
  scan: MaybeScan,
  timeline: ReframeTimeline | null | undefined,
  doc: LayoutDoc | null | undefined,
  faces: Faces,
): ScanMatches {
  if (!scan || !doc) return NO_MATCHES;
  return namedApart(
    matchScanToDraft(scan, timeline?.segments.length ? engineDoc(timeline, extentOf(doc)) : doc),
    faces,
  );
}

/** Binds a face to a person, or to nobody, and with it its twin where that had the same name. */
export function renameFace(faces: Faces, track: number, person: string | null, matches: ScanMatches): Faces {
  const before = faces[track];
  const twins = [...matches].filter((pair) => pair.includes(track)).flat();
  const keys = [track, ...twins.filter((twin) => before !== undefined && faces[twin] === before)].map(String);
  return person === null
    ? without(faces, keys)
    : { ...faces, ...Object.fromEntries(keys.map((key) => [key, person])) };
}

/** A name that was given to a scanned face goes to its unnamed twin in the framing, too. */
export function rekeyScanFaces(faces: Faces, matches: ScanMatches): Faces {
  const carried = [...matches].flatMap(([scanned, framed]) =>
    faces[scanned] && !(framed in faces) ? [[framed, faces[scanned]]] : [],
  );
  return carried.length > 0 ? { ...faces, ...Object.fromEntries(carried) } : faces;
}

const trackOf = (scan: MaybeScan, track: number): FaceTrack | undefined =>
  scan?.tracks.find((one) => one.track === track);

const sampleNear = (scan: MaybeScan, track: number, t: number): FaceSample | null =>
  nearestInTime(trackOf(scan, track)?.samples ?? [], t) ?? null;

/** A region for somebody whom only the scan has found. */
export function extraRegionFor(
  doc: LayoutDoc,
  scan: MaybeScan,
  track: number,
  start: number,
  end: number,
): LayoutRegion | null {
  const fallback = sampleNear(scan, track, middleOf({ start, end }));
  return fallback && trackedRegion(doc, track, trackOf(scan, track), fallback, start, end);
}
