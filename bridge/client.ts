import type { Bridge } from './bridge.ts';
import type { HostConfig } from './records/host.ts';

declare global {
  interface Window {
    lumvex: Bridge;
    lumvexConfig: HostConfig;
  }
}

/** The bridge through which the page calls the host. */
export const lumvex = (): Bridge => window.lumvex;

/** What the host told the page before its first script. */
export const hostConfig = (): HostConfig => window.lumvexConfig;
