// What is known of an interview's faces, gathered from the engine's framing, the scan and the follow runs.
import { isScanTrack } from '../../../../shared/framing/tracks.ts';
import type { LayoutDoc, ReframeTimeline } from '../../../../shared/records/framing.ts';
import { streetLayoutKey } from '../../../lib/framing/layoutKeys.ts';
import { type PunchTarget, punchTargetOf } from '../../../lib/framing/punchLevels.ts';
import type { EngineFraming } from '../../../lib/street/bridge/bridgeUpdate.ts';
import type { StreetSource } from '../../../lib/street/cut/records.ts';
import { addedPersonFor, addedRegion } from '../../../lib/street/framing/addedPeople.ts';
import type { RegionFor } from '../../../lib/street/framing/frameTrackBetween.ts';
import type { ManualOptions } from '../../../lib/street/framing/manualFraming.ts';
import type { Sightings } from '../../../lib/street/framing/namedPeople.ts';
import {
  extraRegionFor,
  matchScanToEngine,
  type ScanMatches,
} from '../../../lib/street/framing/scanMatches.ts';
import { useReframe } from '../../previews/useReframe.ts';
import { lookFor } from '../../projects/modeLooks.ts';
import { scanOf } from '../useFaceScan.ts';
import { followOf } from '../useFollow.ts';
import { framingOf } from './derivedFramings.ts';

export const punchTarget = (): PunchTarget => punchTargetOf(lookFor('street').look.punchAmount);

/**
 * Null both when the engine has no entry for the interview and when its entry has no timeline yet.
 */
export const engineTimelineOf = (sourceId: string): ReframeTimeline | null =>
  useReframe.getState().byClip[streetLayoutKey(sourceId)]?.timeline ?? null;

export const framingFor = (sourceId: string): EngineFraming => ({
  speakerTracks: engineTimelineOf(sourceId)?.speakers,
  draft: framingOf(sourceId)?.draft,
});

/** Scan track → track of the framing, which is the interview's draft unless another is given. */
export const faceMatchesOf = ({ id, speakers }: StreetSource, framing = framingOf(id)?.draft): ScanMatches =>
  matchScanToEngine(scanOf(id), engineTimelineOf(id), framing, speakers.faces);

/** The added people, then the scanned faces that the engine's framing doesn't know. */
export function extraTracksOf(source: StreetSource, lender?: LayoutDoc): number[] {
  // Without a lender the stored draft is used. A caller whose seed isn't stored yet has to pass
  // it.
  const matches = faceMatchesOf(source, lender);
  // A matched face already has a track in the framing and would otherwise be offered twice. If
  // three faces were scanned and one is matched, two are left.
  const scanned = scanOf(source.id)?.tracks.filter(({ track }) => !matches.has(track)) ?? [];
  return [...(source.speakers.added ?? []), ...scanned].map(({ track }) => track);
}

/**
 * Undefined means that there is no scan, which is not the same as an empty list, where the scan
 * has no sample of the face in that time.
 */
export function scanSightings(source: StreetSource, framing: LayoutDoc): Sightings | undefined {
  const scan = scanOf(source.id);
  if (!scan) return undefined;
  // The matches lead from scan track to framing track, but callers ask by framing track, so they
  // are turned round. If two scan tracks matched the same one, the later would win.
  const twins = new Map([...faceMatchesOf(source, framing)].map(([scanned, framed]) => [framed, scanned]));
  // A track without a twin is looked up as it is, which finds the faces that only the scan knows.
  // Both ends count: from 2 to 4 s, samples at exactly 2 and 4 are included.
  return (track, start, end) =>
    scan.tracks
      .find((scanned) => scanned.track === (twins.get(track) ?? track))
      ?.samples.filter(({ t }) => t >= start && t <= end) ?? [];
}

/** Regions for added people and for faces that only the scan has found. */
export const addedRegionFor =
  ({ id, speakers }: StreetSource, doc: LayoutDoc): RegionFor =>
  (track, start, end) => {
    if (isScanTrack(track)) return extraRegionFor(doc, scanOf(id), track, start, end);
    const [person, followed] = [addedPersonFor(speakers.added, track), followOf(id, track)];
    // A failed follow run is passed on as null, so nothing it holds is used. A track that belongs
    // to no added person gets no region.
    return person && addedRegion(doc, person, followed?.status === 'failed' ? null : followed, start, end);
  };

/**
 * The same lender goes to all three, so that tracks, regions and sightings are matched against one
 * framing.
 */
export const manualOptions = (source: StreetSource, lender: LayoutDoc): ManualOptions => ({
  target: punchTarget(),
  extraTracks: extraTracksOf(source, lender),
  regionFor: addedRegionFor(source, lender),
  seen: scanSightings(source, lender),
});
