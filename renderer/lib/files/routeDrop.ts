import { MULTICAM_MIN_CAMERAS } from '../../../shared/multicam/limits.ts';

/** Several files of one session are its cameras. */
export const routeDrop = (paths: readonly string[]): 'single' | 'multicam' =>
  paths.length >= MULTICAM_MIN_CAMERAS ? 'multicam' : 'single';
