// The same export in several lengths: time must grow with the output, memory must not.
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { composite, heavyJob, makeFootage } from '../drivers/heavyExport.ts';

const megabytes = (pid: string): number => {
  try {
    return Number(/VmRSS:\s+(\d+)/.exec(readFileSync(`/proc/${pid}/status`, 'utf8'))?.[1] ?? 0) / 1024;
  } catch {
    return 0;
  }
};

/** The most memory that this process and its children held together while the work ran. */
async function peakMemory<T>(work: () => Promise<T>): Promise<T & { peak: number }> {
  let peak = 0;
  const task = `/proc/${process.pid}/task`;
  const look = setInterval(() => {
    if (!existsSync(task)) return;
    const children = readdirSync(task).flatMap((thread) =>
      readFileSync(`${task}/${thread}/children`, 'utf8').trim().split(' '),
    );
    peak = Math.max(
      peak,
      [String(process.pid), ...children.filter(Boolean)].reduce((sum, pid) => sum + megabytes(pid), 0),
    );
  }, 200);
  try {
    return { ...(await work()), peak };
  } finally {
    clearInterval(look);
  }
}

await makeFootage();
const costs: { perSec: number; peak: number }[] = [];
// A tenth of each is cut out.
for (const sourceSec of [16.5, 66.5, 333]) {
  const { sec, outputSec, peak } = await peakMemory(() => composite(heavyJob(sourceSec)));
  costs.push({ perSec: sec / outputSec, peak });
  console.log(
    `  ${outputSec.toFixed(0)} s of output: ${(sec / outputSec).toFixed(3)} s for each second, ${peak.toFixed(0)} MB`,
  );
}
const [short, long] = [costs[0]!, costs.at(-1)!];
console.log(
  `cost of a second at 5 min to 15 s: ${(long.perSec / short.perSec).toFixed(2)} (wanted: 1 at most)`,
);
console.log(`memory at 5 min to 15 s: ${(long.peak / short.peak).toFixed(2)} (wanted: about 1)`);
