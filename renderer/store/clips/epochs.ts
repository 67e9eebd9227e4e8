/*
 * Holds separate epochs, so that moving one on leaves the others current.
 */
import { createEpoch } from '../../lib/runs/createEpoch.ts';

export const openEpoch = createEpoch();
export const analyzeEpoch = createEpoch();
export const prefetchEpoch = createEpoch();
