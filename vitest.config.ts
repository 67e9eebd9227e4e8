import { defineConfig } from 'vitest/config';

/**
 * Two projects, run side by side by scripts/test.mjs:
 * `unit` needs nothing but Node; `app` (`*.app.test.ts`) starts browsers, ffmpeg, the backend or the whole app.
 */
export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'unit',
          include: ['{shared,desktop,bridge,main,renderer,engine,backend,scripts}/**/*.test.{ts,tsx}'],
          exclude: ['**/*.app.test.{ts,tsx}', '**/node_modules/**'],
          environment: 'node',
        },
      },
      {
        test: {
          name: 'app',
          include: ['**/*.app.test.{ts,tsx}'],
          exclude: ['**/node_modules/**', 'build/**'],
          environment: 'node',
          testTimeout: 60_000,
          hookTimeout: 60_000,
          // Each of these holds browsers and encoders: more at once only makes all of them slow.
          maxWorkers: 3,
        },
      },
    ],
  },
});
