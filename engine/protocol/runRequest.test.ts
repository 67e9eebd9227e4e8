/*
 * Runs whole requests with the pass and the backend call stubbed, and looks at the outcomes handed
 * to `settleJob`.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { scratchFolder } from '../../tests/drivers/scratchFolder.ts';
import { runRequest } from './runRequest.ts';

/**
 * Hoisted because `vi.mock` calls are moved above ordinary declarations.
 */
const endings = vi.hoisted((): string[] => []);
vi.mock('../passes/clips.ts', () => ({ clips: async () => ({ outputs: [] }) }));
vi.mock('./settleJob.ts', () => ({
  settleJob: async (_: unknown, { outcome }: { outcome: string }) => void endings.push(outcome),
}));

const workFolder = scratchFolder();

test.each([
  [false, 'done'],
  [true, 'failed'],
])('a search whose "done" crosses a cancel (%s) ends its job as %s', async (crosses, outcome) => {
  const jobPath = join(workFolder, 'job.json');
  writeFileSync(jobPath, JSON.stringify({ mode: 'clips' }));
  const cancel = new AbortController();
  // The stubbed pass emits nothing, so the first line to reach `write` is "done".
  await runRequest(
    { pass: 'all', jobPath, workFolder, sessionToken: '' },
    { env: {}, signal: cancel.signal, write: () => crosses && cancel.abort(), log: () => {} },
  );
  // `splice(0)` also empties the shared list for the next case.
  expect(endings.splice(0)).toEqual([outcome]);
});
