/** An `import` would also ask this module for what it only loads on demand, all of `fetch`, and hold up the start. */
export const { createServer, request } = process.getBuiltinModule('node:http');
