// What hearing costs in time and memory, and what a search for clips costs on top of it.
import { mkdtempSync, rmSync } from 'node:fs';
import { availableParallelism, tmpdir } from 'node:os';
import { join } from 'node:path';
import { measuredPass } from '../drivers/passes/measuredPass.ts';
import { longTalk } from '../fixtures/realVoices.ts';

/**
 * Length of the talk in minutes. All costs below are divided by it, so runs of different lengths
 * can be compared.
 */
const minutes = Number(process.env.TESSARY_SPEED_TALK_MIN ?? 10);
const folder = mkdtempSync(join(tmpdir(), 'lumvex-speed-'));
const input = await longTalk(folder, minutes);
const cores = availableParallelism();

/**
 * Example of the figures: 10 minutes heard in 15 s print as 1/40 of its length, and 60 processor
 * seconds as 0.100 a second.
 */
async function measure(name: string, pass: string, threads: number) {
  const run = await measuredPass(pass, { mode: 'clips', input }, threads, folder);
  console.log(
    `${name}, ${minutes} min, ${threads} threads: 1/${((minutes * 60) / run.seconds).toFixed(0)} of its length, ` +
      `${(run.cpuSec / minutes / 60).toFixed(3)} processor seconds a second, ${run.megabytes.toFixed(0)} MB, ` +
      `${run.result.words.length} words, ${run.leftAtHome.length} files left in the home folder`,
  );
  return run;
}

console.log(
  'Limits: 1/30 on all cores, 0.11 processor seconds a second, 1500 MB on four threads, a search 1.1 times.',
);
// Runs for its printed line alone, as the memory limit is set for four threads.
await measure('hearing', 'transcribe', 4);
/**
 * Hearing and search get the same input and the same threads, one after the other, so their ratio
 * shows what the search adds and neither takes processor time from the other.
 */
const hearing = await measure('hearing', 'transcribe', cores);
const search = await measure('search', 'all', cores);
console.log(
  `the search takes ${(search.seconds / hearing.seconds).toFixed(2)} times as long as hearing alone, ` +
    `and ${(search.cpuSec / hearing.cpuSec).toFixed(2)} times the processor time`,
);
rmSync(folder, { recursive: true });
