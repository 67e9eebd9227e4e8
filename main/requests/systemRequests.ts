/*
 * Answers what the page asks of the machine: the output folder, opening links and files outside
 * the app, and how much work the device can carry. Values from the page are tested before the
 * system is called, and a refusal is silence or a sentence to show, not an error.
 */
import { mkdir } from 'node:fs/promises';
import { bounded } from '../../shared/general/bounded.ts';
import { extensionOf } from '../../shared/media/extensions.ts';
import { exportConcurrency, resourceBudget } from '../engine/budget.ts';
import { OPENABLE_EXT } from '../paths/extensions.ts';
import { isExistingFile } from '../paths/guards.ts';
import { STAT_LIMIT_MS } from '../projects/files/mediaStats.ts';
import { deviceProbes, gatherDeviceFacts } from '../timing/deviceFacts.ts';
import type { RequestHandlers } from './hostBridge.ts';
import type { HostServices } from './services.ts';

/**
 * URL.protocol includes the colon and is in lower case, so the entries are written that way.
 */
const OUTSIDE_SCHEMES = new Set(['https:', 'http:', 'mailto:']);

export function systemRequests({ app, defaultOutputDir }: Pick<HostServices, 'app' | 'defaultOutputDir'>) {
  return {
    async outputDir() {
      // Without an answer or with a failure too: an export to that folder will report the problem.
      const made = mkdir(defaultOutputDir, { recursive: true }).catch(() => {});
      // The failure is caught on the promise itself, so one that comes after the limit is handled
      // too.
      await bounded(made, STAT_LIMIT_MS, undefined);
      return defaultOutputDir;
    },
    async openExternal(_, url) {
      // Text without a scheme, such as example.com, does not parse and ends here.
      if (typeof url !== 'string' || !URL.canParse(url)) return;
      const { protocol, href } = new URL(url);
      if (OUTSIDE_SCHEMES.has(protocol)) await app.system.openExternal(href);
    },
    showItemInFolder(_, path) {
      if (isExistingFile(path)) app.system.showItemInFolder(path);
    },
    async openPath(_, path) {
      if (!isExistingFile(path)) return 'That file is no longer where the app put it.';
      if (!OPENABLE_EXT.has(extensionOf(path))) return "That file can't be opened from here.";
      return app.system.openPath(path);
    },
    async deviceBudget() {
      const facts = await gatherDeviceFacts(deviceProbes(app));
      const { cores, memBytes } = facts;
      // Keys after the spread win over the same keys in the budget.
      return { ...resourceBudget(facts), exportConcurrency: exportConcurrency(facts), cores, memBytes };
    },
  } satisfies Partial<RequestHandlers>;
}
