/* Runs as the automation server's own program does, with the same arguments. */
import { parseArgs } from 'node:util';
import { standInDrivers } from './install.ts';

const { values, positionals } = parseArgs({
  strict: false,
  allowPositionals: true,
  options: { port: { type: 'string' }, 'allow-insecure': { type: 'string', default: '' } },
});
if (positionals[0] === 'driver') console.log(JSON.stringify(standInDrivers));
else await serve(Number(values.port));

async function serve(port: number): Promise<void> {
  // Whoever only asks for the drivers need not wait for all that drives a browser.
  const { serveAutomation } = await import('./serve.ts');
  const { closeBrowser } = await import('../screen/app-page.ts');
  const { DrivenPhones } = await import('../screen/driven-phones.ts');
  const listsSessions = String(values['allow-insecure']).includes('session_discovery');
  const server = serveAutomation(new DrivenPhones(process.env.ANDROID_SDK_ROOT), listsSessions).listen(
    port,
    '127.0.0.1',
  );
  server.on('error', (error) => {
    console.error(String(error));
    process.exit(1);
  });
  server.on('listening', () => {
    const address = server.address();
    console.log(`Listening on port ${typeof address === 'object' ? address?.port : address}`);
  });
  process.once('SIGTERM', () => void closeBrowser().finally(() => process.exit()));
}
