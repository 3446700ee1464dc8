import { globSync } from 'node:fs';
import { join } from 'node:path';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';
import { dictionaries } from './dev/build/dictionaries-plugin.ts';
import { pageChunks } from './dev/build/page-chunks.ts';
import { pagePolicy } from './dev/build/page-policy-plugin.ts';

const root = join(import.meta.dirname, 'renderer');

/** The pages: the main window's and the consent windows'. */
export default defineConfig({
  root,
  // Pages are opened by their file address, so every asset is named relative to its page.
  base: './',
  plugins: [react(), dictionaries(), pagePolicy()],
  build: {
    // An open window goes on loading what it was built with; the build clears old files away later.
    emptyOutDir: false,
    target: 'chrome140',
    modulePreload: { polyfill: false },
    chunkSizeWarningLimit: 2000,
    manifest: true,
    rolldownOptions: {
      input: globSync(`${root}/*.html`),
      output: { codeSplitting: { groups: pageChunks } },
      checks: {
        // React's compiler marks its own modules with a directive that means nothing to a bundler.
        moduleLevelDirective: false,
        // What keeps a module from the login gate doesn't have to keep it from the screens behind it.
        ineffectiveDynamicImport: false,
      },
    },
  },
});
