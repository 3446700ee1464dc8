import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';
import { dictionaries } from './dev/build/dictionaries-plugin.ts';
import { filesAtOnce } from './dev/test/files-at-once.ts';

/** Here a run's browser works beside that of the application, or several of them do. */
const webRuns = [
  'e2e/web-runs/**/*.test.ts',
  'e2e/desktop/{damaged-files,windows}.test.ts',
  'main/web-runs/execution/{hostile-site,run-web-execution,secrets}.test.ts',
  'main/web-runs/{run/web-run-controller,browser/browser-worker-host,browser/worker/*}.test.ts',
];

export default defineConfig({
  test: {
    exclude: ['**/node_modules/**', '**/dist/**'],
    globalSetup: ['dev/test/leave-nothing.ts', 'dev/test/time-limits.ts'],
    setupFiles: ['dev/test/set-up.ts'],
    maxWorkers: filesAtOnce(1),
    sequence: { groupOrder: 2 },
    projects: [
      {
        extends: true,
        test: {
          name: 'node',
          include: ['{main,shared,bridge,dev}/**/*.test.ts'],
          exclude: webRuns,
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
          // They share nothing but what they import, which takes longer to load than many a journey's step.
          isolate: false,
          include: ['e2e/**/*.test.ts'],
          exclude: webRuns,
          setupFiles: ['dev/test/end-processes.ts'],
          globalSetup: 'e2e/harness/build-first.ts',
          // A browser, the application and a service work at the same time.
          maxWorkers: filesAtOnce(1.5),
          // Not 0, which vitest puts last where there is room for one worker only.
          sequence: { groupOrder: 1 },
        },
      },
      {
        extends: true,
        test: {
          name: 'web runs',
          include: webRuns,
          setupFiles: ['dev/test/end-processes.ts'],
          globalSetup: 'e2e/harness/build-first.ts',
          // A browser has 15 seconds to start, on a busy machine too.
          maxWorkers: filesAtOnce(2),
          sequence: { groupOrder: 3 },
        },
      },
    ],
  },
});
