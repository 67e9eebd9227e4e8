/** The shortest highlight, half of a split, and window that automatic editing leaves. */
export const CLIP_MIN_SEC = 3;
export const CLIP_MAX_SEC = 180;
/** Length of a highlight added by hand. */
export const MANUAL_CLIP_SEC = 30;
/** Four hours. */
export const CLIPS_MAX_SOURCE_SEC = 14_400;
export const MIN_ANALYZE_REGION_SEC = CLIP_MIN_SEC;
/** In UTF-16 units, like the next one. */
export const CLIP_TITLE_MAX = 200;
export const NICHE_MAX = 200;
/** The version of the per-source record that is written. */
export const CLIPS_PROJECT_VERSION = 6;
