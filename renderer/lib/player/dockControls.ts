export type DockNudge = (direction: -1 | 1, big: boolean) => void;

export interface DockZoom {
  zoomIn(): void;
  zoomOut(): void;
  /** The whole timeline on screen. */
  reset(): void;
}

let dockNudge: DockNudge | null = null;
let dockZoom: DockZoom | null = null;

/** The timeline dock lends its controls to the keys while it is shown; going, it empties only its own entry. */
export const setDockNudge = (nudge: DockNudge | null): void => {
  dockNudge = nudge;
};
export const getDockNudge = (): DockNudge | null => dockNudge;

export const setDockZoom = (zoom: DockZoom | null): void => {
  dockZoom = zoom;
};
export const getDockZoom = (): DockZoom | null => dockZoom;
