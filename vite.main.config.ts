import { globSync } from 'node:fs';
import { defineConfig } from 'vite';

/** The programs of the main process; each file directly in main/ is one. */
export default defineConfig({
  root: import.meta.dirname,
  build: {
    ssr: true,
    outDir: 'dist/main',
    emptyOutDir: false,
    target: 'node24',
    rolldownOptions: {
      input: globSync(`${import.meta.dirname}/main/*.ts`),
      output: { entryFileNames: '[name].js', chunkFileNames: '[name]-[hash].js' },
    },
  },
  ssr: {
    noExternal: true,
    // The shell provides the first; the others find files of their own beside themselves.
    external: ['electron', 'electron-updater', 'playwright-core'],
  },
});
