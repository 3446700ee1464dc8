import { globSync } from 'node:fs';
import { defineConfig } from 'vite';

/** The programs of the main process; each file directly in main/ is one. */
export default defineConfig({
  root: import.meta.dirname,
  build: {
    ssr: true,
    emptyOutDir: false,
    target: 'node24',
    rolldownOptions: {
      input: globSync(`${import.meta.dirname}/main/*.ts`),
      // The helper programs of a package lie where no package description says what kind of script they are.
      output: { entryFileNames: '[name].mjs', chunkFileNames: '[name]-[hash].mjs' },
    },
  },
  ssr: {
    noExternal: true,
    // The shell provides the first; the others find files of their own beside themselves.
    external: ['electron', 'electron-updater', 'playwright-core'],
  },
});
