import { defineConfig } from 'vite';

/** The bridge script: one file in the only form that a sandboxed page can load. */
export default defineConfig({
  root: import.meta.dirname,
  build: {
    ssr: true,
    emptyOutDir: false,
    target: 'chrome140',
    rolldownOptions: {
      input: 'bridge/bridge.ts',
      output: { format: 'cjs', entryFileNames: 'bridge.cjs' },
    },
  },
  ssr: { noExternal: true, external: ['electron'] },
});
