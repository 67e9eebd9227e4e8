/*
 * Holds the choices offered for an export with their labels and hints, and limits resolutions to a
 * maximum. The order of the resolution list doubles as its ranking, which both capping and the
 * visible choices rely on.
 */
import type { Bitrate, FrameRate, Resolution, TightenLevel } from '../../../shared/records/renderJob.ts';

type Options<Key> = readonly { key: Key; label: string; hint: string }[];

/** Lowest first. */
const RESOLUTION_OPTIONS: Options<Resolution> = [
  { key: '720p', label: '720p', hint: 'Smaller file, faster to upload. Fine for most social feeds.' },
  { key: '1080p', label: '1080p', hint: 'Full HD. What every export has been until now.' },
  {
    key: '4k',
    label: '4K',
    hint: 'Only worth it on footage shot vertically in 4K — from landscape 4K a 9:16 crop has barely more than 1080p to work with, so this just upscales.',
  },
];

export const BITRATE_OPTIONS: Options<Bitrate> = [
  {
    key: 'high',
    label: 'Best',
    hint: 'Largest file. Worth it for footage with lots of motion or fine detail.',
  },
  { key: 'balanced', label: 'Balanced', hint: 'What every export has been until now.' },
  { key: 'small', label: 'Smallest', hint: 'Roughly half the size. Some softness in busy shots.' },
];

export const FPS_OPTIONS: Options<FrameRate> = [
  { key: 'source', label: 'Match source', hint: 'Keep whatever the footage was shot at.' },
  { key: '30', label: '30 fps', hint: 'Caps the frame rate. Never raises it — 25fps footage stays 25.' },
  { key: '60', label: '60 fps', hint: 'Only reaches 60 if the footage was shot at 60 or faster.' },
];

export const TIGHTEN_OPTIONS: Options<TightenLevel> = [
  { key: 'off', label: 'Off', hint: 'Keeps the clip exactly as recorded.' },
  { key: 'gentle', label: 'Gentle', hint: 'Trims dead air over 1.2s. Keeps “um” and short pauses.' },
  { key: 'tight', label: 'Tight', hint: 'Trims dead air over 0.5s and removes filler words.' },
];

/**
 * This has to name the last entry of the resolution list: as a maximum it then caps nothing and
 * hides nothing.
 */
export const TOP_RESOLUTION: Resolution = '4k';
export const STREET_MAX_RESOLUTION: Resolution = '1080p';

/**
 * The position in the list is the rank, from 0 for 720p to 2 for 4k, so reordering the options
 * would change what gets capped.
 */
const rank = (resolution: Resolution): number =>
  RESOLUTION_OPTIONS.findIndex(({ key }) => key === resolution);

/**
 * It only lowers: with a maximum of 1080p, 4k becomes 1080p while 720p stays.
 */
export const cappedResolution = (resolution: Resolution, max: Resolution): Resolution =>
  rank(resolution) > rank(max) ? max : resolution;

/**
 * The end of a slice is exclusive, hence the 1: a maximum of 1080p has rank 1 and keeps the first
 * two options.
 */
export const visibleResolutionOptions = (max: Resolution): Options<Resolution> =>
  RESOLUTION_OPTIONS.slice(0, rank(max) + 1);
