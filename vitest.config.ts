import { availableParallelism } from 'node:os';
import { defineConfig } from 'vitest/config';
import { BaseSequencer, type TestSpecification } from 'vitest/node';

/** Where the files lie that take half a minute. */
const SLOW = /\/(engine\/passes|main\/(media|overlayRender)|tests\/journeys)\//;

/** A fresh checkout knows no durations, and one slow file that starts last would keep all others waiting. */
class SlowFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    const rank = ({ moduleId }: TestSpecification) => Number(SLOW.test(moduleId));
    return (await super.sort(files)).sort((a, b) => rank(b) - rank(a));
  }
}

/** Only for what hangs: a busy machine may be many times slower than an idle one. */
const limits = (ms: number) => ({
  testTimeout: ms,
  hookTimeout: ms,
  expect: { poll: { timeout: 0.4 * ms } },
});

/**
 * Two projects, run side by side by scripts/test.mjs:
 * `unit` needs nothing but Node; `app` (`*.app.test.ts`) starts browsers, ffmpeg, the backend or the whole app.
 */
export default defineConfig({
  test: {
    sequence: { sequencer: SlowFirst },
    projects: [
      {
        test: {
          name: 'unit',
          include: ['{shared,desktop,bridge,main,renderer,engine,backend,scripts}/**/*.test.{ts,tsx}'],
          exclude: ['**/*.app.test.{ts,tsx}', '**/node_modules/**'],
          environment: 'node',
          ...limits(120_000),
        },
      },
      {
        test: {
          name: 'app',
          include: ['**/*.app.test.{ts,tsx}'],
          exclude: ['**/node_modules/**', 'build/**'],
          environment: 'node',
          // A test that runs out of time goes on in the next one's window, and makes that fail too.
          ...limits(600_000),
          // Each of these holds browsers and encoders, which keep more than one core busy.
          maxWorkers: Math.ceil(availableParallelism() * 0.6),
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
