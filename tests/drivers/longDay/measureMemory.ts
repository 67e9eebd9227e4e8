import type { CDPSession } from 'puppeteer-core';
import type { TestApp } from '../app.ts';

/** Loaded into the host before its own code, and into none of its children. It tells the memory at a signal. */
const PROBE = `
  import { getHeapCodeStatistics, setFlagsFromString } from 'node:v8';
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
      const { code_and_metadata_size: compiled, bytecode_and_metadata_size: bytecode } = getHeapCodeStatistics();
      const figures = [heapUsed + external, process.getActiveResourcesInfo().length, compiled + bytecode];
      console.log('memory ' + ++count + ': ' + figures.join(' ') + '.');
    }, 100);
  });`;

export const MEMORY_PROBE_ENV = {
  NODE_OPTIONS: `--import=data:text/javascript;base64,${Buffer.from(PROBE).toString('base64')}`,
};

/** The bytes of the page's heap that are compiled code: they grow with every function that runs for the first time. */
async function codeBytes(session: CDPSession): Promise<number> {
  const chunks: string[] = [];
  session.on('HeapProfiler.addHeapSnapshotChunk', ({ chunk }) => chunks.push(chunk));
  await session.send('HeapProfiler.takeHeapSnapshot');
  const { snapshot, nodes } = JSON.parse(chunks.join(''));
  const { node_fields: fields, node_types: types } = snapshot.meta;
  const [code, size] = [types[0].indexOf('code'), fields.indexOf('self_size')];
  let bytes = 0;
  for (let at = 0; at < nodes.length; at += fields.length) if (nodes[at] === code) bytes += nodes[at + size];
  return bytes;
}

/** What page and host hold after collecting their garbage. The host must have been started with `MEMORY_PROBE_ENV`. */
export async function measureMemory({ page, host }: TestApp) {
  const session = await page.createCDPSession();
  // Elements go in the collection after that of the scripts which held them.
  for (let round = 0; round < 3; round++) await session.send('HeapProfiler.collectGarbage');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  const { nodes, jsEventListeners } = await session.send('Memory.getDOMCounters');
  const pageCode = await codeBytes(session);
  await session.detach();

  const told = () => [...host.log().matchAll(/^memory \d+: (\d+) (\d+) (\d+)\./gm)];
  const answer = new RegExp(`^memory ${told().length + 1}: .*\\.`, 'm');
  host.process.kill('SIGUSR2');
  await host.logged(answer);
  const [, bytes, handles, hostCode] = told().at(-1)!;
  const megabytes = (count: number) => Math.round(count / 1e5) / 10;
  return {
    'page MB': megabytes(usedSize),
    'page without code': megabytes(usedSize - pageCode),
    nodes,
    listeners: jsEventListeners,
    'host MB': megabytes(Number(bytes)),
    'host without code': megabytes(Number(bytes) - Number(hostCode)),
    'host handles': Number(handles),
  };
}

export type Memory = Awaited<ReturnType<typeof measureMemory>>;
