import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { launchApp } from '../app.ts';
import { startBackend } from '../backend.ts';
import { engineProgram } from '../engineProgram.ts';
import { startRelay } from '../relay.ts';
import { barriers, click } from './editorWindow.ts';

export const MAIN_BUTTON = 'header [data-kind]';
export const CARD = '[aria-label="Export progress"]';

/** The signed-in window with the real engine, and a real backend behind a relay that can fail. */
export async function openExportWindow({
  usualPriority = false,
  offersScheduling = false,
  hostEnv = {},
} = {}) {
  const folder = mkdtempSync(join(tmpdir(), 'export-'));
  const at = (...names: string[]) => join(folder, ...names);
  for (const name of ['tmp', 'out']) mkdirSync(at(name));
  const backend = await startBackend({ engineProgram: await engineProgram(), offersScheduling });
  const relay = await startRelay(backend.origin);
  const person = await backend.person();
  const tokens = new Database(join(backend.dataFolder, 'tokens.sqlite'), { readonly: true });
  // At its usual low priority the engine would wait for every other test.
  const LUMVEX_PERF_MODE = usualPriority ? undefined : 'max';
  const launch = (env: Record<string, string> = {}, args: readonly string[] = []) =>
    launchApp({
      args,
      userData: at('data'),
      env: { LUMVEX_PERF_MODE, TMPDIR: at('tmp'), LUMVEX_API_ORIGIN: relay.origin, ...hostEnv, ...env },
    });
  let app = await launch({ LUMVEX_ADMIN_EMAIL: person.email, LUMVEX_ADMIN_PASSWORD: person.password });

  return {
    at,
    backend,
    relay,
    person,
    app: () => app,
    balance: async (): Promise<number> => (await person.ask('/api/me')).body.balance,
    /** Every job of the backend, oldest first, as its bookings and state: "reserved, refunded: refunded". */
    ledger: () =>
      tokens
        .prepare<[], string>(
          `SELECT (SELECT group_concat(reason, ', ' ORDER BY booking.id) FROM booking WHERE reference = job.id) || ': ' || state
           FROM job ORDER BY rowid`,
        )
        .pluck()
        .all(),

    /** Presses the priced main button and confirms the export dialog. */
    async confirmExport(): Promise<void> {
      await (await app.page.waitForSelector(`${MAIN_BUTTON}[data-kind=go]`))!.click();
      await (await app.page.waitForSelector('dialog [data-kind=go]'))!.click();
    },

    async dropClip(path: string): Promise<void> {
      await click(app.page, 'Edit');
      await app.page.waitForSelector('::-p-text(Drop a clip)');
      await app.drop('::-p-text(Drop a clip)', path);
    },

    /** Framing is most of a short export's time. */
    stopFollowingSpeaker: async () =>
      (await app.page.waitForSelector('[role=switch][aria-label^=Follow]'))!.click(),

    /** The barriers of what shows, dark and light. With TESSARY_SHOTS it also saves pictures into that folder. */
    async inspect(name: string): Promise<string[]> {
      const found: string[] = [];
      for (const value of ['light', 'dark']) {
        await app.page.emulateMediaFeatures([{ name: 'prefers-color-scheme', value }]);
        found.push(...(await barriers(app.page)).map((barrier) => `${name}, ${value}: ${barrier}`));
        const shots = process.env.TESSARY_SHOTS;
        if (shots)
          await app.page.screenshot({ path: join(shots, `${name}-${value}.png`) as `${string}.png` });
      }
      return found;
    },

    async launchAgain(args?: readonly string[]): Promise<void> {
      await app.close();
      app = await launch({}, args);
    },

    async [Symbol.asyncDispose]() {
      await app.close();
      tokens.close();
      await relay[Symbol.asyncDispose]();
      await backend.remove();
      rmSync(folder, { recursive: true, force: true });
    },
  };
}

export type ExportWindow = Awaited<ReturnType<typeof openExportWindow>>;
