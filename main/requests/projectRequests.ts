import { projectName } from '../projects/files/projectFiles.ts';
import { focusWindow, liveWindow } from '../start/liveWindow.ts';
import type { NoteHandlers, RequestHandlers } from './hostBridge.ts';
import type { HostServices } from './services.ts';

export const projectRequests = ({ projects }: Pick<HostServices, 'projects'>) =>
  ({
    projectSaveAs: ({ window }, mode, draft) => projects.saveAs(liveWindow(window), mode, draft),
    projectWrite: (_, handle, draft) => projects.write(handle, draft),
    projectOpen: ({ window }) => projects.open(liveWindow(window)),
    projectOpenPath: (_, path) => projects.openPath(path),
    projectLocate: ({ window }, name) => projects.locate(liveWindow(window), name),
    multicamSeedAnalysis: (_, handle, cameras) => projects.seedAnalysis(handle, cameras),
    mediaStat: (_, paths) => projects.mediaStat(paths),
  }) satisfies Partial<RequestHandlers>;

/** What the host's start does when the page can take projects, or has answered a flush. */
export interface PageGates {
  setReady(ready: boolean): void;
  flushed(flushId: number, staysOpen: boolean): void;
}

export const projectNotes = (
  { app, projects }: Pick<HostServices, 'app' | 'projects'>,
  { setReady, flushed }: PageGates,
) =>
  ({
    projectReady(_, ready) {
      setReady(ready === true);
      if (ready === true) projects.warmOwner();
    },
    projectFlushed(_, flushId) {
      if (typeof flushId === 'number') flushed(flushId, false);
    },
    keepWindow({ window }, flushId) {
      if (typeof flushId !== 'number') return;
      flushed(flushId, true);
      // A minimised window can be closed, too, and would hide the question.
      focusWindow(window);
    },
    closeWindow: ({ window }) => window.destroy(),
    projectActive({ window }, handle) {
      const path = projects.pathOf(handle);
      liveWindow(window)?.setRepresentedFile(path ?? '');
      // On macOS too: our window has no icon there that could stand for the file.
      liveWindow(window)?.setTitle(path === null ? app.name : `${projectName(path)} — ${app.name}`);
    },
  }) satisfies Partial<NoteHandlers>;
