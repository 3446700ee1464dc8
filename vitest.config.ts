import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';
import { dictionaries } from './dev/build/dictionaries-plugin.ts';

const everywhere = ['**/node_modules/**', '**/dist/**'];

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'node',
          include: ['{main,shared,bridge,dev}/**/*.test.ts'],
          exclude: everywhere,
        },
      },
      {
        plugins: [react(), dictionaries()],
        test: {
          name: 'page',
          environment: 'jsdom',
          include: ['renderer/**/*.test.{ts,tsx}'],
          exclude: everywhere,
        },
      },
      {
        test: {
          name: 'journeys',
          include: ['e2e/**/*.test.ts'],
          exclude: everywhere,
          globalSetup: 'e2e/harness/build-first.ts',
          testTimeout: 60_000,
          hookTimeout: 60_000,
        },
      },
    ],
  },
});
