/* Runs as the automation server's own program does, with the same arguments. */
import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { parseArgs, promisify } from 'node:util';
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
  const adb = join(process.env.ANDROID_SDK_ROOT ?? '', 'platform-tools/adb');
  const assertInstalled = (deviceId: string, appId: string) =>
    promisify(execFile)(adb, ['-s', deviceId, 'shell', 'pm', 'path', appId]);
  const server = serveAutomation(assertInstalled).listen(port, '127.0.0.1');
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
