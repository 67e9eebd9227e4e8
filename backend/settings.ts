import { resolve } from 'node:path';

export interface Settings {
  dataFolder: string;
  /** 0 takes any free port. */
  port: number;
  /** Whoever sends this key acts as the demo user; empty: there is none. */
  demoKey: string;
}

export function readSettings(environment: NodeJS.ProcessEnv): Settings {
  const port = Number(environment.TESSARY_BACKEND_PORT || 3000);
  if (!Number.isInteger(port) || port < 0 || port > 65535)
    throw new Error(`TESSARY_BACKEND_PORT must be a port number, not "${environment.TESSARY_BACKEND_PORT}".`);
  return {
    dataFolder: resolve(environment.TESSARY_BACKEND_DATA || '.tessary/backend'),
    port,
    demoKey: environment.DEMO_ACCESS_KEY ?? '',
  };
}
