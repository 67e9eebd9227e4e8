import type { FaceSample } from './framing.ts';

/** A box the user placed on a person: centre and size as fractions of the frame, at a source second. */
export interface AddedClick {
  t: number;
  x: number;
  y: number;
  w: number;
  h: number;
}

export type TimePair = [start: number, end: number];

export interface FollowRequest {
  clicks: AddedClick[];
  /** Index of the click to follow from. */
  from: number;
  /** Where the person is already followed. */
  known: TimePair[];
}

export const FOLLOW_STOPS = ['lost', 'start', 'end', 'known'] as const;
export type FollowStop = (typeof FOLLOW_STOPS)[number];

export interface FollowResult {
  version: 1;
  snapped: { x: number; y: number; w: number; h: number } | null;
  samples: FaceSample[];
  spans: TimePair[];
  stopped: { back: FollowStop; fwd: FollowStop };
}

export interface FaceScanRequest {
  /** How far into the source to look, in seconds. */
  end: number;
  maxPeople?: number;
}

export interface FaceTrack {
  /** 100000 or more, so that it never meets a framing track or an added person. */
  track: number;
  spans: TimePair[];
  samples: FaceSample[];
}

export interface FaceScan {
  version: 1;
  width: number;
  height: number;
  sampleFps: number;
  tracks: FaceTrack[];
}
