import type { PeopleCount, TrackingMode } from '../records/framing.ts';
import type { Bitrate, FrameRate, Resolution } from '../records/renderJob.ts';

export const RESOLUTIONS: readonly Resolution[] = ['720p', '1080p', '4k'];
export const BITRATES: readonly Bitrate[] = ['high', 'balanced', 'small'];
export const FRAME_RATES: readonly FrameRate[] = ['source', '30', '60'];
export const TRACKING_MODES: readonly TrackingMode[] = ['lock', 'follow'];

/** Export settings for the fields that a job leaves out. */
export const DEFAULT_RESOLUTION: Resolution = '1080p';
export const DEFAULT_BITRATE: Bitrate = 'balanced';
export const DEFAULT_FPS: FrameRate = 'source';
export const DEFAULT_TRACKING_MODE: TrackingMode = 'lock';
export const DEFAULT_PEOPLE_COUNT: PeopleCount = 'auto';
