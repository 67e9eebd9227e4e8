/*
 * Creates the host's services in order of dependence and wires them together. Runs, backend
 * access, media tools and accounts are made once and handed to those that need them, so the parts
 * see the same state. The engine's services are assembled from several of these and then serve
 * multicam, whose folders and claims in turn serve the project files. Lasting state is kept in
 * files below the user data.
 */
import { join } from 'node:path';
import type { DesktopApp } from '../../desktop/types.ts';
import { createAccountScope } from '../backend/accountScope.ts';
import { createBackendAccess } from '../backend/backendAccess.ts';
import { createDesktopAuth } from '../backend/desktopAuth.ts';
import { createOwnerCache } from '../backend/ownerCache.ts';
import { machineFacts } from '../engine/budget.ts';
import { createEnginePool } from '../engine/enginePool.ts';
import { createJobEndings } from '../engine/jobEndings.ts';
import { createPassRunner } from '../engine/runPass.ts';
import { createRuns } from '../engine/runs.ts';
import { keepSearchResult } from '../engine/searchResults.ts';
import { createLaunchSweep } from '../engine/workFolders.ts';
import { fontCache } from '../fonts/localFonts.ts';
import { createMediaServices } from '../media/mediaServices.ts';
import { createMulticamServices } from '../multicam/multicamServices.ts';
import { createOverlayPages, pagesAtOnce } from '../overlayRender/overlayPages.ts';
import { renderOverlays } from '../overlayRender/renderOverlays.ts';
import { createOutputRoots } from '../policy/outputRoots.ts';
import { createCaptionPreviews } from '../previews/captionPreviews.ts';
import { createRefusalMemory, noteAccountMe } from '../previews/refusals.ts';
import { createProjectFiles } from '../projects/files/projectFiles.ts';
import { createRecentProjects } from '../recent/recentProjects.ts';
import type { HostServices } from '../requests/services.ts';
import { takeFileThreads } from './environment.ts';

/** Makes what the requests share. Nothing of it starts a process or reaches the network yet. */
export function createServices(app: DesktopApp): HostServices {
  const userData = app.path('userData');
  const defaultOutputDir = join(app.path('downloads'), 'Tessary');
  // The app's own folders are roots from the start; the file beside them is for the list of roots.
  const outputRoots = createOutputRoots(join(userData, 'output-roots.json'), [
    defaultOutputDir,
    join(userData, 'clips-projects'),
    join(userData, 'multicam'),
  ]);
  const runs = createRuns();
  const enginePool = createEnginePool({
    resourcesPath: app.resourcesPath,
    userData,
    // Passed as a function, so the pool can ask for the facts when it needs them.
    facts: () => machineFacts(app.system.onBattery),
  });
  const overlayPages = createOverlayPages({
    desktop: app,
    fontsDir: join(enginePool.command.home, 'fonts'),
    fontCache: fontCache(userData),
    count: pagesAtOnce(),
  });
  const backend = createBackendAccess(app);
  // Methods are handed over without their objects here and further down, so they must work without
  // `this`.
  const jobEndings = createJobEndings({
    file: join(userData, 'job-endings.json'),
    isAllowedApiUrl: backend.isAllowedApiUrl,
    sessionCredential: backend.sessionCredential,
    onLateDelivery: runs.errorPassClosed,
  });
  const media = createMediaServices(app, takeFileThreads());
  const refusals = createRefusalMemory();
  const accounts = createAccountScope({
    credential: backend.sessionCredential,
    // Reading the account has a second effect: the answer is also noted in the refusal memory that
    // the caption previews use.
    userIdOf: async (credential) => noteAccountMe(refusals, await backend.readMe(credential), true),
    owners: createOwnerCache(join(userData, 'project-owner.json')),
  });
  // Lives as long as the services and is shared by every save that asks for an owner.
  let workOwner: string | null = null;
  /**
   * Signing out leaves the work in the window, and it may be saved as that closes or another account signs in: as nobody's
   * or the other's, its words would be charged again.
   */
  async function ownerOfWork(isNewEditor?: boolean): Promise<string | null> {
    // A new editor holds new work, so the owner of the old work must not pass to it.
    if (isNewEditor) workOwner = null;
    // Only a found owner sticks; after null the next call asks again. If A's work is open, A signs
    // out and B signs in, the answer stays A until a new editor starts.
    workOwner ??= await accounts.owner();
    return workOwner;
  }
  const recent = createRecentProjects(join(userData, 'recent-projects.json'));
  // Holds the same `runs` as the rest, so a cancellation by the page and the export that it means
  // meet in one place.
  const engine: HostServices['engine'] = {
    runs,
    begin: jobEndings.begin,
    handBack: jobEndings.handBack,
    charge: jobEndings.charge,
    runPass: createPassRunner({ pool: enginePool, runs }),
    prepareOverlays: overlayPages.warm,
    // The wrappers here and below fill in the first argument, so the engine needs to know neither
    // the pages nor the user data folder.
    renderOverlays: (...request) => renderOverlays(overlayPages, ...request),
    sweepEngineWorkdirsOnce: createLaunchSweep(),
    keepSearchResult: (...result) => keepSearchResult(userData, ...result),
  };
  // The roots are passed as a function, so a folder that the user chooses later counts without a
  // new policy.
  const jobPolicy = {
    outputRoots: outputRoots.roots,
    isAllowedApiUrl: backend.isAllowedApiUrl,
  };
  // Must come after the engine and the policy, which it takes, and before the project files, which
  // need its folders and claims.
  const multicam = createMulticamServices(app, engine, jobPolicy);
  return {
    app,
    recent,
    projects: createProjectFiles({
      appVersion: app.version,
      documentsFolder: app.path('documents'),
      owner: ownerOfWork,
      dialogs: app.dialogs,
      recent,
      addRecentDocument: app.addRecentDocument,
      multicam: { folders: multicam.folders, planRunLive: multicam.claims.planRunLive },
    }),
    runs,
    enginePool,
    jobEndings,
    engine,
    multicam,
    media,
    backend,
    accounts,
    captionPreviews: createCaptionPreviews({
      userData,
      temporaryFolder: app.path('temp'),
      tools: media.tools,
      backend,
      accounts,
      refusals,
      nextNumber: runs.nextNumber,
    }),
    desktopAuth: createDesktopAuth({
      base: backend.base,
      cookies: app.cookies,
      openExternal: app.system.openExternal,
    }),
    defaultOutputDir,
    outputRoots,
    jobPolicy,
  };
}
