import type { LayoutDoc, ReframeTimeline } from '../../../../shared/records/framing.ts';
import type { FaceScan } from '../../../../shared/records/people.ts';
import { type MaybeScan, matchScanToEngine, type ScanMatches } from '../framing/scanMatches.ts';
import type { Faces } from '../framing/turnFraming.ts';
import type { WhoTalks } from '../turns/whoTalks.ts';

export type { MaybeScan };
export type MaybeDoc = LayoutDoc | null | undefined;

/** What the master shot may show of an interview's face scan. */
export interface ScanShown {
  matched: ScanMatches;
  faces: Faces;
  mode: WhoTalks;
  /** The source second up to which the scan looked. */
  scannedUntil?: number;
}

export const scanShown = (
  scan: MaybeScan,
  timeline: ReframeTimeline | null | undefined,
  doc: MaybeDoc,
  draft: MaybeDoc,
  faces: Faces,
  mode: WhoTalks,
  scannedUntil?: number,
): ScanShown => ({
  matched: matchScanToEngine(scan, timeline, draft ?? doc, faces),
  faces,
  mode,
  ...(scannedUntil !== undefined && { scannedUntil }),
});

/** When the user says who talks, the scan decides which faces there are; otherwise the framing does. */
export const decidingScan = (scan: MaybeScan, shown: ScanShown | undefined): FaceScan | null =>
  shown?.mode === 'manual' && scan?.tracks.length ? scan : null;

export const scanEnd = (scan: FaceScan, shown: ScanShown | undefined): number =>
  shown?.scannedUntil ??
  Math.max(0, ...scan.tracks.flatMap(({ spans }) => spans.map(([, end]) => end))) +
    (scan.sampleFps > 0 ? 1 / scan.sampleFps : 0);

/** Whether a scanned face is drawn besides the framing's own. */
export const drawsScan = (track: number, framed: boolean, shown: ScanShown | undefined): boolean =>
  !framed || (!!shown && !shown.matched.has(track) && !!shown.faces[track]);
