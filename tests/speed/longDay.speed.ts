// A long day: thousands of random clicks, drags, keys and drops in the real window, with the real backend and engine.
// The seed fixes the dice, not how long a run takes, so two walks with one seed part ways after a while.
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Action } from '../drivers/longDay/createHands.ts';
import { createWalker } from '../drivers/longDay/createWalker.ts';
import { makeDayFiles } from '../drivers/longDay/dayFiles.ts';
import { leftOverFiles, processesOf, workersOf } from '../drivers/longDay/leftOvers.ts';
import { MEMORY_PROBE_ENV, type Memory, measureMemory } from '../drivers/longDay/measureMemory.ts';
import { printReach } from '../drivers/longDay/printReach.ts';
import { waitWhile } from '../drivers/longDay/waitWhile.ts';
import { watchErrors } from '../drivers/longDay/watchErrors.ts';
import { watchLedger } from '../drivers/longDay/watchLedger.ts';
import { openExportWindow } from '../drivers/window/exportWindow.ts';

const SEED = Number(process.env.TESSARY_DAY_SEED ?? 1);
const ACTIONS = Number(process.env.TESSARY_DAY_ACTIONS ?? 5000);
const SHOTS = process.env.TESSARY_SHOTS;
const MEASURE_EVERY = 1000;
/** Times the figure after the first thousand. Code is still being compiled then, and caches are filling. */
const MOST_GROWTH = 1.3;

const desk = await openExportWindow({ hostEnv: MEMORY_PROBE_ENV });
const app = desk.app();
const files = await makeDayFiles(desk.at('files'));
// The backend runs in this process: what it leaves behind shall show too.
process.env.TMPDIR = desk.at('tmp');
// At its usual low priority the backend's engine would wait for everything else.
process.env.LUMVEX_PERF_MODE = 'max';
const ledger = await watchLedger(desk);
const walker = createWalker(desk, files, SEED, (text) => report(`the window shows: ${text}`));

const describe = ({ mode, kind, control, detail }: Action): string =>
  `    ${mode}: ${kind} ${control && `"${control}" `}${detail}`;

const faults = new Set<string>();
/** Tells each kind of fault once, and the walk goes on. */
function report(fault: string, lastActions = 20): void {
  const withoutNumbers = fault.split('\n')[0]!.replace(/[\da-f-]{36}|\d+/g, '#');
  if (faults.has(withoutNumbers)) return;
  faults.add(withoutNumbers);
  const { actions } = walker;
  console.log(`FAULT with seed ${SEED} after ${actions.length} actions: ${fault}`);
  for (const action of actions.slice(Math.max(0, actions.length - lastActions)))
    console.log(describe(action));
}
const readLog = watchErrors(app, report);

/** Reports what is still there when the time is up. */
async function expectGone(what: string, find: () => string[], limitMs = 120_000): Promise<void> {
  await waitWhile(() => find().length > 0, limitMs);
  for (const one of find()) report(`${what}: ${one}`, 0);
}

const memory: Record<number, Memory> = {};
const startedAt = performance.now();
try {
  for (let done = 0; done < ACTIONS; ) {
    done = Math.min(ACTIONS, done + 10);
    await walker.walkUntil(done);
    readLog();
    if (SHOTS && done % 100 === 0) await app.page.screenshot({ path: `${SHOTS}/day-${done}.png` });
    if (done % MEASURE_EVERY !== 0 && done < ACTIONS) continue;
    await walker.clearTheDesk();
    await expectGone('still at work', () => workersOf(desk));
    await expectGone('ledger', ledger.discrepancies, 10_000);
    memory[done] = await measureMemory(app);
    console.log(`${done} actions after ${((performance.now() - startedAt) / 1000).toFixed(0)} s`);
  }
  await app.close();
  readLog();
  await expectGone('left-over process', () => processesOf(desk), 5000);
  await expectGone('left-over file', () => leftOverFiles(desk), 5000);
} catch (error) {
  report(`the walk ended: ${(error as Error).stack}`);
  if (SHOTS) await app.page.screenshot({ path: `${SHOTS}/day-end.png` }).catch(() => {});
} finally {
  printReach(walker.actions, app.dialogs.seen, ledger.jobs());
  if (SHOTS) {
    writeFileSync(join(SHOTS, 'day-actions.txt'), walker.actions.map(describe).join('\n'));
    writeFileSync(join(SHOTS, 'day-messages.txt'), [...walker.messages].join('\n'));
    writeFileSync(join(SHOTS, 'day-log.txt'), app.host.log());
  }
  ledger.close();
  await desk[Symbol.asyncDispose]();
}

console.table(memory);
const [first, last] = [Object.values(memory)[0], Object.values(memory).at(-1)];
for (const name of Object.keys(first ?? {}) as (keyof Memory)[]) {
  const growth = last![name] / first![name];
  if (growth > MOST_GROWTH) report(`${name} grew to ${growth.toFixed(2)} times (at most ${MOST_GROWTH})`, 0);
}
console.log(`seed ${SEED}: ${faults.size} faults`);
process.exitCode = faults.size > 0 ? 1 : 0;
