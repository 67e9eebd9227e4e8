/** The fewest cameras that can be cut together. */
export const MULTICAM_MIN_CAMERAS = 2;

/** A camera or file put in step with less confidence is shown as uncertain. */
export const MULTICAM_MIN_SYNC_CONFIDENCE = 0.35;

/** How long the page waits for an answer that a slow drive can hold up. */
export const MULTICAM_BRIDGE_TIMEOUT_MS = 12_000;

/** The job id of free runs, which carry no credential and no reservation. */
export const RECUT_JOB_ID = 'multicam-recut';

/** The stage at which a run fails when the shoot is longer than it was priced for. */
export const MULTICAM_QUOTE_STAGE = 'quote';
