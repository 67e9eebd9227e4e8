/** Toolbar, ruler, overview strip and top border. */
const FIXED = 39 + 18 + 14 + 1;
const ABOVE_AND_BELOW = 6;
const BETWEEN = 4;

export const TRACK_H = 34;
export const TEXT_LANE_H = 24;
export const FRAMING_LANE_H = 20;
export const STREET_ROW_H = 44;
export const STREET_LANE_H = 24;

/** The height at which a dock shows exactly these rows. */
export const dockHeightForRows = (rows: readonly number[]): number =>
  rows.reduce((sum, row) => sum + row, FIXED + 2 * ABOVE_AND_BELOW + BETWEEN * Math.max(0, rows.length - 1));

export const dockHeightForTracks = (count: number): number =>
  dockHeightForRows(Array<number>(Math.max(1, Math.round(count))).fill(TRACK_H));
