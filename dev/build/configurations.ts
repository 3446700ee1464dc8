/** What is built, by its folder in the build, and the file that says how. */
export const configurations = {
  main: 'vite.main.config.ts',
  bridge: 'vite.bridge.config.ts',
  renderer: 'vite.config.ts',
};
