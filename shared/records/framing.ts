/** Where a crop or region stands at a time; without `w` and `h` it has the size of its owner. */
export interface RegionKeyframe {
  t: number;
  x: number;
  y: number;
  w?: number;
  h?: number;
}

/** A face seen at a time: its centre and its height. */
export interface FaceSample {
  t: number;
  x: number;
  y: number;
  h: number;
}

/** Somebody in the picture, framed or not: where their face usually is while a segment lasts, in source pixels. */
export interface SeenFace extends Omit<FaceSample, 't'> {
  /** The same in every shot; 0 is who is seen longest and largest. */
  person: number;
  /** The track of the crops that frame them there. */
  track: number;
}

export type FramingLayout = 'single' | 'split';

/** One crop of the source, in source pixels. */
export interface ReframeCrop {
  track: number;
  w: number;
  h: number;
  keyframes: RegionKeyframe[];
  face?: FaceSample[];
}

export interface ReframeSegment {
  start: number;
  end: number;
  layout: FramingLayout;
  punch?: true;
  conf?: number;
  /** One for "single"; two for "split", the top one first. */
  crops: ReframeCrop[];
  /** Everybody in the picture, by their numbers; absent where fewer than two are. */
  faces?: SeenFace[];
}

/** Framing as the engine speaks it: source pixels. */
export interface ReframeTimeline {
  version: 1;
  width: number;
  height: number;
  speakers?: Record<string, { track: number; [key: string]: unknown }>;
  source?: unknown;
  labelsSeen?: number;
  segments: ReframeSegment[];
}

export interface LayoutRegion {
  track: number;
  /** 0: the single box or the top pane; 1: the bottom pane. */
  slot: number;
  w: number;
  h: number;
  /** "manual" is held where the user put it; absent counts as "auto". */
  mode?: 'auto' | 'manual';
  keyframes: RegionKeyframe[];
  face?: FaceSample[];
}

export interface LayoutSegment {
  start: number;
  end: number;
  layout: FramingLayout;
  punch?: true;
  regions: LayoutRegion[];
}

/** Framing as the user edits it: fractions of the source frame. */
export interface LayoutDoc {
  version: 2;
  sourceWidth: number;
  sourceHeight: number;
  segments: LayoutSegment[];
}

export const TRACKING_MODES = ['lock', 'follow'] as const;
export type TrackingMode = (typeof TRACKING_MODES)[number];
export type PeopleCount = 'auto' | 1 | 2 | 3 | 4;
export const PUNCH_AMOUNTS = ['off', 'subtle', 'medium', 'tight'] as const;
export type PunchAmount = (typeof PUNCH_AMOUNTS)[number];

/** How shots between people follow each other in Street mode. */
export interface PunchRhythm {
  /** The shortest shot the cut will produce. */
  minShotMs: number;
  crosstalkMs: number;
  /** Pull back to the whole shot when the other person laughs or nods. */
  reactions: boolean;
  reactionMs: number;
  reactionSpacingSec: number;
  /** With one person on camera the frame rests wide on this timer. */
  restEverySec: number;
}

/** The rhythm as a framing request carries it. */
export interface PunchJob extends PunchRhythm {
  enabled: true;
}
