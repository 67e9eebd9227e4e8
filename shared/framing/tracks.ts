/** The pseudo track of a region that shows the camera's own framing. The engine's people count up from 0. */
export const WHOLE_SHOT_TRACK = -2;
/** People the user added by clicking a face that the engine missed. */
export const ADDED_TRACK_BASE = 1000;
/** Faces found by the face scan have their scan's track number plus this. */
export const SCAN_TRACK_BASE = 100_000;

export const isWholeShot = (track: number): boolean => track === WHOLE_SHOT_TRACK;
export const isAddedTrack = (track: number): boolean => track >= ADDED_TRACK_BASE && track < SCAN_TRACK_BASE;
export const isScanTrack = (track: number): boolean => track >= SCAN_TRACK_BASE;
