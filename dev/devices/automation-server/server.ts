/* Runs as the automation server's own program does, with the same arguments. */
import { parseArgs } from 'node:util';
import { standInDrivers } from './install.ts';

const { values, positionals } = parseArgs({
  strict: false,
  allowPositionals: true,
  options: { port: { type: 'string' } },
});
if (positionals[0] === 'driver') console.log(JSON.stringify(standInDrivers));
else await serve(Number(values.port));

async function serve(port: number): Promise<void> {
  // Whoever only asks for the drivers need not wait for all that drives a browser.
  const { serveAutomation } = await import('./serve.ts');
  const { closeBrowser } = await import('./app-page.ts');
  const server = serveAutomation().listen(port, '127.0.0.1');
  server.on('error', (error) => {
    console.error(String(error));
    process.exit(1);
  });
  process.once('SIGTERM', () => void closeBrowser().finally(() => process.exit()));
}
