import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';
import { dictionaries } from './dev/build/dictionaries-plugin.ts';

/** The pages: the main window's and the two consent windows'. */
export default defineConfig({
  root: 'renderer',
  // Pages are opened by their file address, so every asset is named relative to its page.
  base: './',
  plugins: [react(), dictionaries()],
  build: {
    outDir: '../dist/renderer',
    emptyOutDir: true,
    target: 'chrome140',
    rolldownOptions: {
      input: ['renderer/index.html'],
    },
  },
});
