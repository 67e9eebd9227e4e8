import type { Bridge, Extras } from './bridge.ts';
import type { HostConfig } from './records/host.ts';

declare global {
  interface Window {
    lumvex: Bridge;
    lumvexExtras: Extras;
    lumvexConfig: HostConfig;
  }
}

/** The bridge through which the page calls the host. */
export const lumvex = (): Bridge => window.lumvex;

export const hostExtras = (): Extras => window.lumvexExtras;

/** What the host told the page before its first script. */
export const hostConfig = (): HostConfig => window.lumvexConfig;
