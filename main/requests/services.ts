/*
 * Describes the one object through which the handler modules reach the host's shared state.
 * createServices fills it, and a module names the fields it needs with Pick, so its signature
 * shows what it depends on. Readonly protects the fields, not the state inside the services.
 */
import type { DesktopApp } from '../../desktop/types.ts';
import type { AccountScope } from '../backend/accountScope.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import type { DesktopAuth } from '../backend/desktopAuth.ts';
import type { EnginePool } from '../engine/enginePool.ts';
import type { JobEndings } from '../engine/jobEndings.ts';
import type { RenderServices } from '../engine/render.ts';
import type { Runs } from '../engine/runs.ts';
import type { MediaServices } from '../media/mediaServices.ts';
import type { MulticamServices } from '../multicam/multicamServices.ts';
import type { JobPolicy } from '../policy/jobPolicy.ts';
import type { OutputRoots } from '../policy/outputRoots.ts';
import type { CaptionPreviews } from '../previews/captionPreviews.ts';
import type { ProjectFiles } from '../projects/files/projectFiles.ts';
import type { RecentProjects } from '../recent/recentProjects.ts';

/** The long-lived services that the requests share; made once, before the first window. */
export interface HostServices {
  readonly app: DesktopApp;
  readonly recent: RecentProjects;
  readonly projects: ProjectFiles;
  readonly runs: Runs;
  readonly jobEndings: JobEndings;
  readonly enginePool: EnginePool;
  /**
   * Its `runs` is the same object as the field above, so both show the same exports.
   */
  readonly engine: RenderServices;
  readonly media: MediaServices;
  readonly multicam: MulticamServices;
  readonly backend: BackendAccess;
  readonly accounts: AccountScope;
  readonly captionPreviews: CaptionPreviews;
  readonly desktopAuth: DesktopAuth;
  /** "Tessary" in the user's downloads folder. */
  readonly defaultOutputDir: string;
  readonly outputRoots: OutputRoots;
  /**
   * Reads the roots of `outputRoots`; whoever replaces one must replace the other.
   */
  readonly jobPolicy: JobPolicy;
}
