import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { builtFile } from '../../../engine/neural/builtFile.ts';

const read = (path: string): string => {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    // The process has just ended.
    return '';
  }
};

/** Of a process and all below it. Libraries that they share count once. */
function megabytesOf(pid: number): number {
  const own = Number(/^Pss: +(\d+)/m.exec(read(`/proc/${pid}/smaps_rollup`))?.[1] ?? 0) / 1000;
  const children = read(`/proc/${pid}/task/${pid}/children`).split(' ').filter(Boolean);
  return children.reduce((sum, child) => sum + megabytesOf(Number(child)), own);
}

/** Of the children that have ended, with theirs. */
function childrenCpuSec(): number {
  const [user, system] = read('/proc/self/stat').split(' ').slice(15, 17).map(Number);
  return (user! + system!) / 100;
}

/** Runs a pass of the built engine with an empty home folder below `folder`, and tells what it took. Linux only. */
export async function measuredPass(pass: string, job: object, threads: number, folder: string) {
  const [work, home] = [mkdtempSync(join(folder, 'work-')), mkdtempSync(join(folder, 'home-'))];
  writeFileSync(join(work, 'job.json'), JSON.stringify(job));
  const [startedAt, cpuBefore] = [performance.now(), childrenCpuSec()];
  const args = ['--job', join(work, 'job.json'), '--pass', pass, '--workdir', work];
  const child = spawn(process.execPath, [builtFile('lumvex-engine/engine.mjs'), ...args], {
    env: { PATH: process.env.PATH, HOME: home, LUMVEX_THREADS: String(threads) },
  });
  let output = '';
  child.stdout.on('data', (text) => {
    output += text;
  });
  child.stderr.pipe(process.stderr);
  let megabytes = 0;
  const watch = setInterval(() => {
    megabytes = Math.max(megabytes, megabytesOf(child.pid!));
  }, 250);
  await once(child, 'close');
  clearInterval(watch);
  const last = output.split('\n').find((line) => /"type":"(?:done|error)"/.test(line)) ?? '{}';
  const [file] = JSON.parse(last).outputs ?? [];
  if (!file) throw new Error(`The pass failed: ${last}`);
  return {
    result: JSON.parse(readFileSync(file, 'utf8')),
    seconds: (performance.now() - startedAt) / 1000,
    cpuSec: childrenCpuSec() - cpuBefore,
    megabytes,
    leftAtHome: readdirSync(home),
  };
}
