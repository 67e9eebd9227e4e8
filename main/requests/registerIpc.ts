/*
 * Joins the handler modules into one table and gives it to the bridge, together with the notes
 * that the page sends without waiting for an answer. Requests pass through askDrivesFirst on their
 * way to a handler; notes go to theirs directly. After the handlers are in place it schedules the
 * startup sweep and subscribes to the runs, so that windows hear when an error pass has closed.
 */
import { scheduleStartupSweep } from '../media/sweeps/sweepStartupCaches.ts';
import { liveWindow } from '../start/liveWindow.ts';
import type { MenuForPage } from '../start/menuForPage.ts';
import { accountRequests } from './accountRequests.ts';
import { askDrivesFirst } from './askDrivesFirst.ts';
import { dialogRequests } from './dialogRequests.ts';
import { engineRequests } from './engineRequests.ts';
import { fontRequests } from './fontRequests.ts';
import { framingRequests } from './framingRequests.ts';
import type { HostBridge, RequestHandlers } from './hostBridge.ts';
import { logRequests, writePageEntry } from './logRequests.ts';
import { mediaRequests } from './mediaRequests.ts';
import { multicamRequests } from './multicamRequests.ts';
import { previewRequests } from './previewRequests.ts';
import { type PageGates, projectNotes, projectRequests } from './projectRequests.ts';
import { recordRequests } from './recordRequests.ts';
import { runRequests } from './runRequests.ts';
import type { HostServices } from './services.ts';
import { systemRequests } from './systemRequests.ts';

/** One module for each topic. The compiler sees to it that no request or note of the bridge is left without a handler. */
const requestHandlers = (services: HostServices): Omit<RequestHandlers, 'fileMenu'> => ({
  ...dialogRequests(services),
  ...systemRequests(services),
  ...logRequests(services),
  ...accountRequests(services),
  ...engineRequests(services),
  ...fontRequests(services),
  ...framingRequests(services),
  ...mediaRequests(services),
  ...multicamRequests(services),
  ...previewRequests(services),
  ...projectRequests(services),
  ...recordRequests(services),
  ...runRequests(services),
});

/** Where the page's requests meet the host's services. Called once, before the first window exists. */
export function registerIpc(
  bridge: HostBridge,
  services: HostServices,
  fileMenu: MenuForPage,
  gates: PageGates,
): void {
  const { app, runs } = services;
  // The file menu's handler comes from the menu argument, not from the services, which is why
  // requestHandlers leaves it out of its type.
  const handlers = { ...requestHandlers(services), fileMenu: fileMenu.read };
  bridge.handle(askDrivesFirst(handlers, services.media.driveAnswers), {
    ...projectNotes(services, gates),
    // The menu is read by a request but chosen from by a note, so the page gets no result of the
    // choice.
    chooseMenuEntry: (_, id) => fileMenu.choose(id),
    prepareExport: () => services.engine.prepareOverlays(),
    log: (_, entry) => writePageEntry(entry),
  });
  scheduleStartupSweep(app.path('userData'));
  runs.onErrorPassClosed(() => {
    // The windows are listed anew at each event, and one that liveWindow does not return is passed
    // over.
    for (const window of app.windows()) if (liveWindow(window)) bridge.send(window, 'onEngineSettled');
  });
}
