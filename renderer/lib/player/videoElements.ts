import { type Changes, createChanges } from '../../../shared/general/changes.ts';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';

interface Surface {
  element: HTMLVideoElement | null;
  changes: Changes;
}

const surfaces = new Map<ProjectMode, Surface>();

function surfaceOf(mode: ProjectMode): Surface {
  const known = surfaces.get(mode);
  if (known) return known;
  const surface = { element: null, changes: createChanges() };
  surfaces.set(mode, surface);
  return surface;
}

/** The element that plays a mode's picture now. */
export const getVideoEl = (mode: ProjectMode): HTMLVideoElement | null => surfaceOf(mode).element;

export function setVideoEl(mode: ProjectMode, element: HTMLVideoElement | null): void {
  const surface = surfaceOf(mode);
  if (surface.element === element) return;
  surface.element = element;
  surface.changes.notify();
}

export const subscribeVideoEl = (mode: ProjectMode, callback: () => void): (() => void) =>
  surfaceOf(mode).changes.subscribe(callback);
