/*
 * Lists who is on camera in an interview and when, from the framing, its draft, people added by
 * hand and the face scan. Each source is turned into tracks with spans, and `masterTracks` lines
 * these up by priority and keeps the first usable mention of each track. A deciding scan goes
 * first; otherwise the framing does.
 */
import { isAddedTrack } from '../../../../shared/framing/tracks.ts';
import { clamp } from '../../../../shared/general/clamp.ts';
import type { TimePair } from '../../../../shared/records/people.ts';
import type { AddedPerson } from '../../../../shared/records/streetProject.ts';
import { SEEN_NEAR_CLICK_SEC } from '../framing/addedPeople.ts';
import { joinedPairs } from '../framing/joinedPairs.ts';
import { nearestBy, peopleIn } from '../framing/streetDoc.ts';
import type { Follows } from './masterFaces.ts';
import { decidingScan, drawsScan, type MaybeDoc, type MaybeScan, type ScanShown } from './scanShown.ts';

/** Somebody who is on camera somewhere in an interview; the spans are source seconds, sorted and merged. */
export interface MasterTrack {
  track: number;
  spans: TimePair[];
}

/**
 * One pair per segment that shows the track, so adjoining segments stay separate here;
 * `masterTracks` joins them.
 */
export const framedSpans = (doc: MaybeDoc, track: number): TimePair[] =>
  (doc?.segments ?? [])
    .filter(({ regions }) => regions.some((region) => region.track === track))
    .map(({ start, end }) => [start, end]);

const framedTracks = (doc: MaybeDoc): MasterTrack[] =>
  peopleIn(doc)
    .filter((track) => !isAddedTrack(track))
    .map((track) => ({ track, spans: framedSpans(doc, track) }));

/**
 * The window around each click keeps a person visible where following found nothing; its start is
 * held at 0. These spans may overlap and be out of order until they are joined.
 */
const addedTrack = ({ track, clicks }: AddedPerson, follows: Follows): MasterTrack => ({
  track,
  spans: [
    ...(follows(track)?.spans ?? []),
    ...clicks.map(({ t }): TimePair => [Math.max(0, t - SEEN_NEAR_CLICK_SEC), t + SEEN_NEAR_CLICK_SEC]),
  ],
});

/** Each person once, with the spans of whichever source mentions them first. */
export function masterTracks(
  scan: MaybeScan,
  doc: MaybeDoc,
  draft: MaybeDoc,
  added: readonly AddedPerson[] | undefined,
  follows: Follows,
  shown?: ScanShown,
): MasterTrack[] {
  const framed = !!(doc || draft);
  const scanned = scan?.tracks ?? [];
  const byHand = (added ?? []).map((person) => addedTrack(person, follows));
  // The order of each list is the priority. When the scan decides, its tracks take the numbers of
  // their twins, so that they shadow the same faces in the framing, and a track of the draft
  // counts only if `faces` names somebody for it.
  const mentions = decidingScan(scan, shown)
    ? [
        ...scanned.map(({ track, spans }) => ({
          track: (framed ? shown?.matched.get(track) : undefined) ?? track,
          spans,
        })),
        ...byHand,
        ...framedTracks(doc),
        ...framedTracks(draft).filter(({ track }) => shown?.faces[track]),
      ]
    : [
        ...framedTracks(doc),
        ...framedTracks(draft),
        ...byHand,
        ...scanned.filter(({ track }) => drawsScan(track, framed, shown)),
      ];
  const tracks = new Map<number, MasterTrack>();
  // A mention without spans doesn't claim its track, so a later source can still supply it. Spans
  // of later mentions are dropped, not merged in.
  for (const { track, spans } of mentions)
    if (spans.length > 0 && !tracks.has(track)) tracks.set(track, { track, spans: joinedPairs(spans) });
  return [...tracks.values()];
}

/** The second inside the spans that lies nearest to `t`. */
export const nearestSighting = (spans: readonly TimePair[], t: number): number | null =>
  nearestBy(
    spans.map(([start, end]) => clamp(t, start, end)),
    (sec) => Math.abs(sec - t),
  ) ?? null;
