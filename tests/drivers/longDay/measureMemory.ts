import type { TestApp } from '../app.ts';

/** Loaded into the host before its own code, and into none of its children. It tells the memory at a signal. */
const PROBE = `
  import { setFlagsFromString } from 'node:v8';
  import { runInNewContext } from 'node:vm';
  delete process.env.NODE_OPTIONS;
  setFlagsFromString('--expose-gc');
  const collect = runInNewContext('gc');
  let count = 0;
  process.on('SIGUSR2', () => {
    collect();
    setTimeout(() => {
      collect();
      const { heapUsed, external } = process.memoryUsage();
      console.log('memory ' + ++count + ': ' + (heapUsed + external) + ' ' + process.getActiveResourcesInfo().length + '.');
    }, 100);
  });`;

export const MEMORY_PROBE_ENV = {
  NODE_OPTIONS: `--import=data:text/javascript;base64,${Buffer.from(PROBE).toString('base64')}`,
};

/** What page and host hold after collecting their garbage. The host must have been started with `MEMORY_PROBE_ENV`. */
export async function measureMemory({ page, host }: TestApp) {
  const session = await page.createCDPSession();
  // Elements go in the collection after that of the scripts which held them.
  for (let round = 0; round < 3; round++) await session.send('HeapProfiler.collectGarbage');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  const { nodes, jsEventListeners } = await session.send('Memory.getDOMCounters');
  await session.detach();

  const told = () => [...host.log().matchAll(/^memory \d+: (\d+) (\d+)\./gm)];
  const answer = new RegExp(`^memory ${told().length + 1}: .*\\.`, 'm');
  host.process.kill('SIGUSR2');
  await host.logged(answer);
  const [, bytes, handles] = told().at(-1)!;
  const megabytes = (count: number) => Math.round(count / 1e5) / 10;
  return {
    'page MB': megabytes(usedSize),
    nodes,
    listeners: jsEventListeners,
    'host MB': megabytes(Number(bytes)),
    'host handles': Number(handles),
  };
}

export type Memory = Awaited<ReturnType<typeof measureMemory>>;
