// The names in a rig's work folder that both the host and the engine rely on.

/** The plan. A folder that holds it counts as analysed. */
export const ANALYSIS_FILE = 'multicam.analysis.json';
export const MEASURED_FILE = 'measured.json';
/** The render's scratch folder. */
export const MASTER_PARTS = 'master_parts';

/** The loudness over time of one file of a camera, by their places in the plan. */
export const envelopeName = (camera: number, segment: number): string => `cam${camera}.seg${segment}.env.npz`;

export const stitchedProxyName = (camera: number): string => `cam${camera}.proxy.mp4`;
