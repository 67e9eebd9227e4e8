import { resolve } from 'node:path';
import { fileURLToPath } from 'node:url';

export interface Settings {
  dataFolder: string;
  /** 0 takes any free port. */
  port: number;
  /** Whoever sends this key acts as the demo user; empty: there is none. */
  demoKey: string;
  /** The engine's program, which hears and reads speech; empty: this service can't. */
  engineProgram: string;
  /** Accounts may plan posts, though this service publishes none. */
  offersScheduling: boolean;
}

export function readSettings(environment: NodeJS.ProcessEnv): Settings {
  const port = Number(environment.TESSARY_BACKEND_PORT || 3000);
  if (!Number.isInteger(port) || port < 0 || port > 65535)
    throw new Error(`TESSARY_BACKEND_PORT must be a port number, not "${environment.TESSARY_BACKEND_PORT}".`);
  return {
    dataFolder: resolve(environment.TESSARY_BACKEND_DATA || '.tessary/backend'),
    port,
    demoKey: environment.DEMO_ACCESS_KEY ?? '',
    offersScheduling: environment.TESSARY_OFFER_SCHEDULING === '1',
    // Where the build puts it, beside this program's folder.
    engineProgram: fileURLToPath(new URL('../resources/engine/lumvex-engine/engine.mjs', import.meta.url)),
  };
}
