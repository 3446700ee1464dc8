import { join } from 'node:path';
import { createServer } from 'vite';
import { runApplication } from './run-application.ts';

/** Serves the pages with hot reload; a change of the main process shows after the next start. */
const server = await createServer({
  configFile: join(import.meta.dirname, '../../vite.config.ts'),
  server: { host: '127.0.0.1' },
});
await server.listen();
server.printUrls();
await runApplication({ VOSTREL_DEV_SERVER_URL: server.resolvedUrls?.local[0] });
await server.close();
