import { isFaceSample } from '../framing/isReframeTimeline.ts';
import { isNum, isRec } from '../general/typeGuards.ts';
import { isOneOf } from '../looks/lookKeys.ts';
import { type AddedClick, FOLLOW_STOPS, type FollowRequest, type FollowResult } from '../records/people.ts';
import { isFaceScanToken, isTimePair } from './faceScan.ts';

/** The most clicks, and the most known spans, of one request. */
const FOLLOW_REQUEST_MAX = 1000;

export const isFollowToken = isFaceScanToken;
export const followRunId = (token: string): string => `street-follow-${token}`;

const isFraction = (value: unknown): value is number => isNum(value) && value >= 0 && value <= 1;

export const isAddedClick = (value: unknown): value is AddedClick =>
  isRec(value) &&
  isNum(value.t) &&
  value.t >= 0 &&
  [value.x, value.y].every(isFraction) &&
  [value.w, value.h].every((side) => isFraction(side) && side > 0);

export function parseFollowRequest(raw: unknown): FollowRequest | null {
  if (!isRec(raw)) return null;
  const { clicks, from, known } = raw;
  if (!Array.isArray(clicks) || clicks.length > FOLLOW_REQUEST_MAX || !clicks.every(isAddedClick))
    return null;
  if (!isNum(from) || !Number.isInteger(from) || from < 0 || from >= clicks.length) return null;
  if (!Array.isArray(known) || known.length > FOLLOW_REQUEST_MAX || !known.every(isTimePair)) return null;
  return {
    clicks: clicks.map(({ t, x, y, w, h }) => ({ t, x, y, w, h })),
    from,
    known: known.map(([start, end]) => [start, end]),
  };
}

function readSnapped(value: unknown): FollowResult['snapped'] | undefined {
  if (value === null) return null;
  if (!isRec(value)) return undefined;
  const { x, y, w, h } = value;
  return isNum(x) && isNum(y) && isNum(w) && isNum(h) ? { x, y, w, h } : undefined;
}

export function parseFollowResult(raw: unknown): FollowResult | null {
  if (!isRec(raw) || raw.version !== 1) return null;
  const { samples, spans, stopped } = raw;
  const snapped = readSnapped(raw.snapped);
  if (snapped === undefined || !Array.isArray(samples) || !Array.isArray(spans)) return null;
  if (!samples.every(isFaceSample) || !spans.every(isTimePair)) return null;
  if (!isRec(stopped)) return null;
  const { back, fwd } = stopped;
  if (!isOneOf(back, FOLLOW_STOPS) || !isOneOf(fwd, FOLLOW_STOPS)) return null;
  return {
    version: 1,
    snapped,
    samples: samples.map(({ t, x, y, h }) => ({ t, x, y, h })).sort((a, b) => a.t - b.t),
    spans: spans.map(([start, end]) => [start, end]),
    stopped: { back, fwd },
  };
}
