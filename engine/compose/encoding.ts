import type { Bitrate, Resolution } from '../../shared/records/renderJob.ts';
import type { FrameRate } from '../ffmpeg/mediaFacts.ts';
import { perSecond } from './plan/frameRate.ts';
import type { Size } from './video/paneFilters.ts';

export const OUTPUT_SIZES: Record<Resolution, Size> = {
  '720p': { width: 720, height: 1280 },
  '1080p': { width: 1080, height: 1920 },
  '4k': { width: 2160, height: 3840 },
};

/** x264's constant rate factor: adding 6 about halves the file size. */
const QUALITY: Record<Bitrate, number> = { high: 16, balanced: 19, small: 25 };
const KEYFRAME_SEC = 2;

/** The same for every part of an output, or they could not be joined. */
export const pictureEncoding = (bitrate: Bitrate, rate: FrameRate): string[] => [
  ...['-c:v', 'libx264', '-preset', 'veryfast', '-crf', String(QUALITY[bitrate])],
  ...['-g', String(Math.round(perSecond(rate) * KEYFRAME_SEC)), '-pix_fmt', 'yuv420p'],
];

export const SOUND_RATE = 48_000;
export const soundEncoding = ['-c:a', 'aac', '-b:a', '192k', '-ar', String(SOUND_RATE), '-ac', '2'];
