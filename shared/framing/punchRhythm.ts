import type { PunchJob, PunchRhythm } from '../records/framing.ts';

export const DEFAULT_PUNCH_RHYTHM: PunchRhythm = Object.freeze({
  minShotMs: 800,
  crosstalkMs: 500,
  reactions: true,
  reactionMs: 1400,
  reactionSpacingSec: 45,
  restEverySec: 12,
});

/** Raised when the engine's punch-ins change, so that framings made before aren't used again. */
const STREET_PUNCH_KEY_VERSION = 'v2';

/** Tells framings made with different rhythms apart. */
export const streetPunchKey = (rhythm: PunchRhythm): string =>
  [
    STREET_PUNCH_KEY_VERSION,
    rhythm.minShotMs,
    rhythm.crosstalkMs,
    rhythm.reactions ? 1 : 0,
    rhythm.reactionMs,
    rhythm.reactionSpacingSec,
    rhythm.restEverySec,
  ].join('/');

/** What the engine is asked for. */
export const streetPunchJob = (rhythm: PunchRhythm): PunchJob => ({
  enabled: true,
  ...rhythm,
});
