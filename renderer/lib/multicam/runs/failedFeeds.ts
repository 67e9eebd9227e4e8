import { cameraKey } from '../../../../shared/multicam/rig.ts';
import type { Rig } from '../../../../shared/records/multicam.ts';

/** The cameras whose own files failed to play in the mixer, whatever their probe says; kept while the page lives. */
const failed = new Set<string>();

export const noteFeedFailed = (files: readonly string[]): void => void failed.add(cameraKey(files));

export const dropFailedFeeds = (indices: readonly number[], rig: Rig): number[] =>
  indices.filter((index) => !failed.has(cameraKey(rig[index] ?? [])));
