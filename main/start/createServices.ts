import { join } from 'node:path';
import type { DesktopApp } from '../../desktop/types.ts';
import { isAllowedApiUrl } from '../backend/backendOrigin.ts';
import { createEnginePool } from '../engine/enginePool.ts';
import { createRuns } from '../engine/runs.ts';
import { createOutputRoots } from '../policy/outputRoots.ts';
import { createRecentProjects } from '../recent/recentProjects.ts';
import type { HostServices } from '../requests/services.ts';

/** Makes what the requests share. Nothing of it starts a process or reaches the network yet. */
export function createServices(app: DesktopApp): HostServices {
  const userData = app.path('userData');
  const defaultOutputDir = join(app.path('downloads'), 'Tessary');
  const outputRoots = createOutputRoots(join(userData, 'output-roots.json'), [
    defaultOutputDir,
    join(userData, 'clips-projects'),
    join(userData, 'multicam'),
  ]);
  return {
    app,
    recent: createRecentProjects(join(userData, 'recent-projects.json')),
    runs: createRuns(),
    enginePool: createEnginePool({ resourcesPath: app.resourcesPath, userData }),
    defaultOutputDir,
    outputRoots,
    jobPolicy: {
      outputRoots: outputRoots.roots,
      isAllowedApiUrl: (url) => isAllowedApiUrl(url, app.isPackaged),
    },
  };
}
