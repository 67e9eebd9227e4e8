export type DockNudge = (direction: -1 | 1, big: boolean) => void;

export interface DockZoom {
  zoomIn(): void;
  zoomOut(): void;
  /** The whole timeline on screen. */
  reset(): void;
}

let dockNudge: DockNudge | null = null;
let dockZoom: DockZoom | null = null;

/** Registers the dock's controls for the keys. Unregistering does nothing if another dock has replaced them. */
export const setDockNudge = (nudge: DockNudge | null): void => {
  dockNudge = nudge;
};
export const getDockNudge = (): DockNudge | null => dockNudge;

export const setDockZoom = (zoom: DockZoom | null): void => {
  dockZoom = zoom;
};
export const getDockZoom = (): DockZoom | null => dockZoom;
