import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';
import { dictionaries } from './dev/build/dictionaries-plugin.ts';
import { filesAtOnce } from './dev/test/files-at-once.ts';

/** Their tests run browsers beside those of the application. */
const webRuns = '{main,e2e}/web-runs/**/*.test.ts';

export default defineConfig({
  test: {
    exclude: ['**/node_modules/**', '**/dist/**'],
    globalSetup: ['dev/test/leave-nothing.ts', 'dev/test/time-limits.ts'],
    setupFiles: ['dev/test/set-up.ts'],
    // Of all projects together, which begin in the order of their names: the longest files first, the shortest last.
    maxWorkers: filesAtOnce(),
    // Not 0, which vitest puts last where there is room for one worker only.
    sequence: { groupOrder: 1 },
    projects: [
      {
        extends: true,
        test: {
          name: 'node',
          include: ['{main,shared,bridge,dev}/**/*.test.ts'],
          exclude: [webRuns],
          setupFiles: ['dev/test/end-processes.ts'],
        },
      },
      {
        extends: true,
        plugins: [react(), dictionaries()],
        test: {
          name: 'page',
          environment: 'jsdom',
          pool: 'vmThreads',
          include: ['renderer/**/*.test.{ts,tsx}'],
          setupFiles: ['dev/test/set-up-page.ts'],
        },
      },
      {
        extends: true,
        test: {
          name: 'journeys',
          include: ['e2e/**/*.test.ts'],
          exclude: [webRuns],
          setupFiles: ['dev/test/end-processes.ts'],
          globalSetup: 'e2e/harness/build-first.ts',
        },
      },
      {
        extends: true,
        test: {
          name: 'web runs',
          include: [webRuns],
          setupFiles: ['dev/test/end-processes.ts'],
          globalSetup: 'e2e/harness/build-first.ts',
          // A browser has 15 seconds to start, on a busy machine too. So half as many at once, and after all others.
          maxWorkers: Math.ceil(filesAtOnce() / 2),
          sequence: { groupOrder: 2 },
        },
      },
    ],
  },
});
