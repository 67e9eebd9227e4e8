// A long day: thousands of random clicks, drags, keys and drops in the real window, with the real backend and engine.
// The seed fixes the dice, not how long a run takes, so two walks with one seed part ways after a while.
import { cpSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { createWalker } from '../drivers/longDay/createWalker.ts';
import { makeDayFiles } from '../drivers/longDay/dayFiles.ts';
import { leftOverFiles, processesOf, workersOf } from '../drivers/longDay/leftOvers.ts';
import { MEMORY_PROBE_ENV, type Memory, measureMemory } from '../drivers/longDay/measureMemory.ts';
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
const walker = createWalker(desk, files, SEED, reportWithActions);

const faults = new Set<string>();
function report(fault: string): void {
  const withoutNumbers = fault.split('\n')[0]!.replace(/[\da-f-]{36}|\d+/g, '#');
  if (faults.has(withoutNumbers)) return;
  faults.add(withoutNumbers);
  console.log(`FAULT with seed ${SEED} after ${walker.actions.length} actions: ${fault}`);
}
function reportWithActions(fault: string): void {
  const before = faults.size;
  report(fault);
  if (faults.size === before) return;
  for (const { mode, kind, control, detail } of walker.actions.slice(-20))
    console.log(`    ${mode}: ${kind} ${control && `"${control}" `}${detail}`);
}
const readLog = watchErrors(app, reportWithActions);

/** Reports what is still there when the time is up. */
async function expectGone(what: string, find: () => string[], limitMs = 120_000): Promise<void> {
  await waitWhile(() => find().length > 0, limitMs);
  for (const one of find()) report(`${what}: ${one}`);
}

const tally = (names: string[]): string =>
  [...new Set(names)]
    .sort()
    .map((name) => `${name} ${names.filter((one) => one === name).length}`)
    .join(', ');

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
  reportWithActions(`the walk ended: ${(error as Error).stack}`);
  if (SHOTS) await app.page.screenshot({ path: `${SHOTS}/day-end.png` }).catch(() => {});
} finally {
  const { actions } = walker;
  const controls = new Set(actions.map(({ control }) => control));
  const dialogs = app.dialogs.seen.map(
    ({ kind, options }) => `${kind} ${('filters' in options && options.filters?.[0]?.name) || 'folder'}`,
  );
  console.log(`by mode: ${tally(actions.map(({ mode }) => mode))}`);
  console.log(`by kind: ${tally(actions.map(({ kind }) => kind))}; ${controls.size} different controls`);
  console.log(`dialogs: ${tally(dialogs)}`);
  console.log(
    `jobs: ${tally(ledger.jobs().map(({ mode, state, stage }) => `${mode} ${state}${stage ? ` (${stage})` : ''}`))}`,
  );
  if (SHOTS) {
    writeFileSync(join(SHOTS, 'messages.txt'), [...walker.messages].join('\n'));
    cpSync(join(app.userData, 'logs'), SHOTS, { recursive: true });
    writeFileSync(
      join(SHOTS, 'actions.txt'),
      actions.map((one) => Object.values(one).join(' | ')).join('\n'),
    );
  }
  ledger.close();
  await desk[Symbol.asyncDispose]();
}

console.table(memory);
const [first, last] = [Object.values(memory)[0], Object.values(memory).at(-1)];
for (const name of Object.keys(first ?? {}) as (keyof Memory)[]) {
  const growth = last![name] / first![name];
  if (growth > MOST_GROWTH) report(`${name} grew to ${growth.toFixed(2)} times (at most ${MOST_GROWTH})`);
}
console.log(`seed ${SEED}: ${faults.size} faults`);
process.exitCode = faults.size > 0 ? 1 : 0;
