/** What is built, by the file that says how. */
export const configurations = ['vite.main.config.ts', 'vite.bridge.config.ts', 'vite.config.ts'];
