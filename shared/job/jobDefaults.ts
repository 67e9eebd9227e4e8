import type { PeopleCount, TrackingMode } from '../records/framing.ts';
import type { Bitrate, FrameRate, Resolution } from '../records/renderJob.ts';

/** Export settings for the fields that a job leaves out. */
export const DEFAULT_RESOLUTION: Resolution = '1080p';
export const DEFAULT_BITRATE: Bitrate = 'balanced';
export const DEFAULT_FPS: FrameRate = 'source';
export const DEFAULT_TRACKING_MODE: TrackingMode = 'lock';
export const DEFAULT_PEOPLE_COUNT: PeopleCount = 'auto';
