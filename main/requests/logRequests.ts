/*
 * Writes the page's log entries into the host's log and hands out the diagnostics text, to copy or
 * to save. Both ways collect it anew at each request, so it shows the state at that moment.
 */
import { writeFile } from 'node:fs/promises';
import { collectDiagnostics } from '../logging/diagnostics.ts';
import { getLogger, type Logger } from '../logging/logger.ts';
import { liveWindow } from '../start/liveWindow.ts';
import { timingDir } from '../timing/timingDir.ts';
import type { RequestHandlers } from './hostBridge.ts';
import type { HostServices } from './services.ts';

/** Writes one entry of the page into the host's log. */
export function writePageEntry(entry: unknown): void {
  if (typeof entry !== 'object' || entry === null) return;
  const { scope, level, message, detail } = entry as Record<string, unknown>;
  const logger = getLogger(String(scope));
  // The level comes from the page, so it is used only when the logger itself owns a member of that
  // name; an unknown level is logged as info.
  const at = Object.hasOwn(logger, String(level)) ? (level as keyof Logger) : 'info';
  logger[at](`[renderer] ${message}`, detail);
}

export function logRequests({ app }: Pick<HostServices, 'app'>) {
  const diagnostics = () =>
    collectDiagnostics({
      appVersion: app.version,
      runtime: app.runtime(),
      logFolder: app.path('logs'),
      timingFolder: timingDir(app),
    });

  return {
    copyDiagnostics: diagnostics,
    async exportLogs({ window }) {
      const path = await app.dialogs.save(liveWindow(window), {
        defaultPath: `lumvex-diagnostics-${app.version}.txt`,
        filters: [{ name: 'Text', extensions: ['txt'] }],
      });
      // Without a chosen path nothing is written, and the page gets an empty string instead of the
      // path.
      if (!path) return '';
      await writeFile(path, diagnostics());
      getLogger('diag').info('exported diagnostics', { path });
      return path;
    },
    openLogFolder: () => app.system.openPath(app.path('logs')),
  } satisfies Partial<RequestHandlers>;
}
