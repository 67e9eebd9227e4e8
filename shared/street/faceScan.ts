import { isFaceSample } from '../framing/isReframeTimeline.ts';
import { isPeopleCap } from '../framing/peopleCap.ts';
import { SCAN_TRACK_BASE } from '../framing/tracks.ts';
import { isAboveZero, isNum, isRec } from '../general/typeGuards.ts';
import type { FaceScan, FaceScanRequest, FaceTrack, TimePair } from '../records/people.ts';

export const SCAN_TRACKS_MAX = 64;

/** What the page may call a scan. */
export const isFaceScanToken = (value: unknown): value is string =>
  typeof value === 'string' && /^[A-Za-z0-9_-]{1,64}$/.test(value);
export const faceScanRunId = (token: string): string => `street-facescan-${token}`;

export const isTimePair = (value: unknown): value is TimePair =>
  Array.isArray(value) && isNum(value[0]) && isNum(value[1]) && value[0] <= value[1];

function readTrack(value: unknown, offset: number, lowestTrack: number): FaceTrack | null {
  if (!isRec(value)) return null;
  const { track, spans, samples } = value;
  if (!Number.isInteger(track) || (track as number) < lowestTrack) return null;
  if (!Array.isArray(spans) || !spans.every(isTimePair)) return null;
  if (!Array.isArray(samples) || !samples.every(isFaceSample)) return null;
  return {
    track: (track as number) + offset,
    spans: spans.map(([start, end]) => [start, end]),
    samples: samples.map(({ t, x, y, h }) => ({ t, x, y, h })).sort((a, b) => a.t - b.t),
  };
}

/** Rejects the whole scan when any part is invalid; it is then made again. */
function readScan(
  raw: unknown,
  { rateKey, offset, lowestTrack }: { rateKey: string; offset: number; lowestTrack: number },
): FaceScan | null {
  if (!isRec(raw) || raw.version !== 1 || !Array.isArray(raw.tracks)) return null;
  const { width, height, [rateKey]: sampleFps } = raw;
  if (!isAboveZero(width) || !isAboveZero(height) || !isAboveZero(sampleFps)) return null;
  if (raw.tracks.length > SCAN_TRACKS_MAX) return null;
  const tracks = raw.tracks.map((track) => readTrack(track, offset, lowestTrack));
  return tracks.every((track) => track !== null) ? { version: 1, width, height, sampleFps, tracks } : null;
}

/** The engine's answer: it counts its tracks from 0. */
export const parseFaceScan = (raw: unknown): FaceScan | null =>
  readScan(raw, { rateKey: 'fps', offset: SCAN_TRACK_BASE, lowestTrack: 0 });

export const parseSavedFaceScan = (raw: unknown): FaceScan | null =>
  readScan(raw, { rateKey: 'sampleFps', offset: 0, lowestTrack: SCAN_TRACK_BASE });

/** Null for an invalid request; an invalid `maxPeople` rejects it instead of being ignored. */
export function parseFaceScanRequest(raw: unknown): FaceScanRequest | null {
  if (!isRec(raw) || !isAboveZero(raw.end)) return null;
  const { end, maxPeople } = raw;
  if (maxPeople === undefined || maxPeople === null) return { end };
  return isPeopleCap(maxPeople) ? { end, maxPeople } : null;
}
